// Streams for files, memory and the console. Only isOpen() and atEnd() report errors. A stream that is not open reads
// nothing and discards what is written to it.
// Streams that are created with "new" are stored in the pools of GlobalStaticAllocator, not on the heap. Keep such a
// stream in a CountedPtr, which deletes it.
#pragma once

#include "GlobalStaticAllocator.h"
#include "String.h"

#include <cstdio>
#include <cstring>
#include <memory>
#include <vector>

namespace Common {

// The buffer of InputStreamFromBuffer and OutputStreamToBuffer. A class that is derived from both streams can read its
// own output.
class DataBuffer {
public:
    virtual ~DataBuffer() = default;
    virtual void syncBuffer() {} // adds pending output to _buffer; called before _buffer is read

protected:
    String _buffer;
};

class InputStream : public virtual GlobalStaticAllocator {
public:
    using Reader = void (*)(InputStream& stream, String& target); // see setReader()

    virtual ~InputStream() = default;
    virtual bool isOpen() = 0;
    virtual bool atEnd() = 0;

    // readChar(), readLine() and readAll() leave the target unchanged at the end of the stream. readChar() reads a NUL
    // byte as an empty string.
    virtual void readChar(String& target) = 0;
    virtual void readLine(String& target) = 0; // reads up to the next "\n", which is not added to the target
    virtual void readAll(String& target) = 0;

    // Selects how much the operator ">>" reads: a character (readerChar), a line (readerLine) or everything (readerAll,
    // the default).
    InputStream& setReader(Reader reader)
    {
        _reader = reader;
        return *this;
    }
    InputStream& operator>>(String& target)
    {
        _reader(*this, target);
        return *this;
    }

private:
    Reader _reader = [](InputStream& stream, String& target) { stream.readAll(target); };
};

// The functions that can be passed to InputStream::setReader().
inline void readerChar(InputStream& stream, String& target)
{
    stream.readChar(target);
}
inline void readerLine(InputStream& stream, String& target)
{
    stream.readLine(target);
}
inline void readerAll(InputStream& stream, String& target)
{
    stream.readAll(target);
}

class OutputStream : public virtual GlobalStaticAllocator {
public:
    virtual ~OutputStream() = default;
    virtual bool isOpen() = 0;
    virtual void write(void const* data, size_t length) = 0;

    OutputStream& operator<<(char const* text)
    {
        write(text, std::strlen(text));
        return *this;
    }
};

using FilePtr = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

// Reads from a file. readLine() removes all "\r" characters. At the end of the file, atEnd() may still return false.
// The next read then sets the target to an empty string.
class InputStreamFromFile : public InputStream {
public:
    explicit InputStreamFromFile(String const& path) : _file(std::fopen(path.c_str(), "rb"), std::fclose) {}

    bool isOpen() override { return _file != nullptr; }
    bool atEnd() override { return !_file || std::feof(_file.get()) || std::ferror(_file.get()); }
    void readChar(String& target) override;
    void readLine(String& target) override;
    void readAll(String& target) override;

private:
    FilePtr const _file;
};

// Reads from a string in memory, and removes from the string what has been read. If the rest of the string contains a
// NUL byte, readChar() and readLine() also remove this byte and everything after it. readLine() keeps a "\r" before the
// "\n" as part of the line, but skips a "\r" after the "\n".
class InputStreamFromBuffer : public virtual DataBuffer, public virtual InputStream {
public:
    explicit InputStreamFromBuffer(String const& content) { _buffer = content; }

    bool isOpen() override { return true; }
    bool atEnd() override;
    void readChar(String& target) override;
    void readLine(String& target) override;
    void readAll(String& target) override;
};

// Discards everything that is written to it. Despite its name, it doesn't write to a log.
class OutputStreamToLog : public OutputStream {
public:
    bool isOpen() override { return true; }
    void write(void const*, size_t) override {}
};

class OutputStreamToFile : public OutputStream {
public:
    OutputStreamToFile(String const& path, bool append)
        : _file(std::fopen(path.c_str(), append ? "ab" : "wb"), std::fclose)
    {
    }

    bool isOpen() override { return _file != nullptr; }
    void write(void const* data, size_t length) override;

private:
    FilePtr const _file;
};

// Prints text, up to its first NUL byte.
class OutputStreamToConsole : public OutputStream {
public:
    bool isOpen() override { return true; }
    void write(void const* data, size_t length) override;
};

// Collects the output in chunks of a fixed size. The chunks are joined only when the buffer is read, so that writing
// never has to copy earlier output.
class OutputStreamToBuffer : public virtual DataBuffer, public virtual OutputStream {
public:
    explicit OutputStreamToBuffer(size_t chunkSize = 0) : _chunkSize(chunkSize ? chunkSize : 8192) {}

    bool isOpen() override { return true; }
    void write(void const* data, size_t length) override;
    void syncBuffer() override;
    String getBuffer();

private:
    size_t const _chunkSize;
    std::vector<std::string> _chunks;
};

// Reads a complete file. Returns false and leaves the target unchanged if the file can't be opened.
bool readFile(String const& path, String& target);

} // namespace Common
