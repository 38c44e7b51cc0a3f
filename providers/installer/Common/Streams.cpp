#include "Streams.h"

#include <algorithm>

namespace Common {

void InputStreamFromFile::readChar(String& target)
{
    if (atEnd())
        return;
    int const character = std::fgetc(_file.get());
    target.assign(static_cast<char>(std::max(character, 0)));
}

void InputStreamFromFile::readLine(String& target)
{
    if (atEnd())
        return;
    target = "";
    String next;
    for (readChar(next); !atEnd() && next != "\n"; readChar(next))
        if (next != "\r")
            target.append(next);
}

void InputStreamFromFile::readAll(String& target)
{
    if (atEnd())
        return;
    std::string rest;
    while (!atEnd()) {
        char block[4096];
        rest.append(block, std::fread(block, 1, sizeof block, _file.get()));
    }
    target.assign(rest.data(), static_cast<int>(rest.size()));
}

bool InputStreamFromBuffer::atEnd()
{
    syncBuffer();
    return _buffer.isEmpty();
}

void InputStreamFromBuffer::readChar(String& target)
{
    if (atEnd())
        return;
    target.assign(*_buffer.at(0));
    _buffer = _buffer.substr(1);
}

void InputStreamFromBuffer::readLine(String& target)
{
    if (atEnd())
        return;
    int const end = _buffer.find("\n");
    if (end == -1) {
        readAll(target);
        return;
    }
    target = _buffer.substr(0, end);
    // If the line ends in "\n\r", skip both characters.
    _buffer = _buffer.substr(*_buffer.at(end + 1) == '\r' ? end + 2 : end + 1);
}

void InputStreamFromBuffer::readAll(String& target)
{
    if (atEnd())
        return;
    target = _buffer;
    _buffer = "";
}

void OutputStreamToFile::write(void const* data, size_t length)
{
    if (!_file)
        return;
    std::fwrite(data, length, 1, _file.get());
    std::fflush(_file.get());
}

void OutputStreamToConsole::write(void const* data, size_t length)
{
    std::printf("%.*s", static_cast<int>(length), static_cast<char const*>(data));
    std::fflush(stdout);
}

void OutputStreamToBuffer::write(void const* data, size_t length)
{
    for (auto const* next = static_cast<char const*>(data); length > 0;) {
        if (_chunks.empty() || _chunks.back().size() == _chunkSize)
            _chunks.emplace_back().reserve(_chunkSize);
        auto const part = std::min(length, _chunkSize - _chunks.back().size());
        _chunks.back().append(next, part);
        next += part;
        length -= part;
    }
}

void OutputStreamToBuffer::syncBuffer()
{
    if (_chunks.empty())
        return;
    std::string all(_buffer.c_str(), _buffer.length());
    for (auto const& chunk : _chunks)
        all += chunk;
    _chunks.clear();
    _buffer.assign(all.data(), static_cast<int>(all.size()));
}

String OutputStreamToBuffer::getBuffer()
{
    syncBuffer();
    return _buffer;
}

bool readFile(String const& path, String& target)
{
    CountedPtr<InputStream> const file(new InputStreamFromFile(path));
    if (!file->isOpen())
        return false;
    *file >> target;
    return true;
}

} // namespace Common
