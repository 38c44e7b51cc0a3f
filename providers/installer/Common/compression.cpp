#include "compression.h"

#include <vector>
#include <zlib.h>

namespace Common {

namespace {

String readContent(InputStream& in)
{
    String content;
    in.setReader(readerAll) >> content;
    return content;
}

z_stream makeZlibStream(String const& input)
{
    z_stream stream = {};
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(input.c_str()));
    stream.avail_in = input.length();
    return stream;
}

} // namespace

bool inflateStream(CountedPtr<InputStream> const& in, CountedPtr<OutputStream> const& out)
{
    constexpr int zlibOrGzip = MAX_WBITS + 32;
    auto const input = readContent(*in);
    auto stream = makeZlibStream(input);
    if (inflateInit2(&stream, zlibOrGzip) != Z_OK)
        return false;
    std::vector<Bytef> buffer(32 * 1024 * 1024);
    stream.next_out = buffer.data();
    stream.avail_out = buffer.size();
    bool const isComplete = inflate(&stream, Z_FINISH) == Z_STREAM_END;
    if (isComplete)
        out->write(buffer.data(), stream.total_out);
    return inflateEnd(&stream) == Z_OK && isComplete;
}

bool deflateStream(CountedPtr<InputStream> const& in, CountedPtr<OutputStream> const& out)
{
    auto const input = readContent(*in);
    auto stream = makeZlibStream(input);
    if (deflateInit(&stream, Z_DEFAULT_COMPRESSION) != Z_OK)
        return false;
    std::vector<Bytef> buffer(64 * 1024);
    int result = Z_OK;
    while (result == Z_OK) {
        stream.next_out = buffer.data();
        stream.avail_out = buffer.size();
        result = deflate(&stream, Z_FINISH);
        out->write(buffer.data(), buffer.size() - stream.avail_out);
    }
    return deflateEnd(&stream) == Z_OK && result == Z_STREAM_END;
}

} // namespace Common
