// Streams over files, memory and the console. They tell trouble by isOpen and atEnd alone: one that is not open reads
// nothing and drops what is written. Held through CountedPtr, since they live in the pools.
#pragma once

#include "GlobalStaticAllocator.h"
#include "String.h"

#include <cstdio>
#include <cstring>
#include <memory>
#include <vector>

namespace Common {

// A text that an input and an output stream may share.
class DataBuffer {
public:
    virtual ~DataBuffer() = default;
    virtual void syncBuffer() {} // brings it up to date before it is read

protected:
    String _buffer;
};

class InputStream : public virtual GlobalStaticAllocator {
public:
    using Reader = void (*)(InputStream& stream, String& target);

    virtual ~InputStream() = default;
    virtual bool isOpen() = 0;
    virtual bool atEnd() = 0;

    // At the end these leave the target alone. A NUL byte is read as an empty character.
    virtual void readChar(String& target) = 0;
    virtual void readLine(String& target) = 0; // without its end
    virtual void readAll(String& target) = 0;

    // How ">>" reads; all there is unless told otherwise.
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

// Takes what it reads off the buffer, which then ends at its next NUL byte.
class InputStreamFromBuffer : public virtual DataBuffer, public virtual InputStream {
public:
    explicit InputStreamFromBuffer(String const& content) { _buffer = content; }

    bool isOpen() override { return true; }
    bool atEnd() override;
    void readChar(String& target) override;
    void readLine(String& target) override;
    void readAll(String& target) override;
};

// What a log would get is dropped.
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

// Collects chunks of one size, so that nothing is copied until the buffer is read.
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

bool readFile(String const& path, String& target); // false, and the target as it was, when it can't be opened

} // namespace Common
