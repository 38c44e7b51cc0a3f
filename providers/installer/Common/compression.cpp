#include "compression.h"

#include <vector>
#include <zlib.h>

namespace Common {

namespace {

String contentOf(InputStream& in)
{
    String content;
    in.setReader(readerAll) >> content;
    return content;
}

z_stream streamOver(String const& input)
{
    z_stream stream = {};
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(input.c_str()));
    stream.avail_in = input.length();
    return stream;
}

} // namespace

bool inflateStream(CountedPtr<InputStream> const& in, CountedPtr<OutputStream> const& out)
{
    constexpr int anyWrapper = MAX_WBITS + 32;
    auto const input = contentOf(*in);
    auto stream = streamOver(input);
    if (inflateInit2(&stream, anyWrapper) != Z_OK)
        return false;
    std::vector<Bytef> area(32 * 1024 * 1024);
    stream.next_out = area.data();
    stream.avail_out = area.size();
    bool const complete = inflate(&stream, Z_FINISH) == Z_STREAM_END;
    if (complete)
        out->write(area.data(), stream.total_out);
    return inflateEnd(&stream) == Z_OK && complete;
}

bool deflateStream(CountedPtr<InputStream> const& in, CountedPtr<OutputStream> const& out)
{
    auto const input = contentOf(*in);
    auto stream = streamOver(input);
    if (deflateInit(&stream, Z_DEFAULT_COMPRESSION) != Z_OK)
        return false;
    std::vector<Bytef> area(64 * 1024);
    int result = Z_OK;
    while (result == Z_OK) {
        stream.next_out = area.data();
        stream.avail_out = area.size();
        result = deflate(&stream, Z_FINISH);
        out->write(area.data(), area.size() - stream.avail_out);
    }
    return deflateEnd(&stream) == Z_OK && result == Z_STREAM_END;
}

} // namespace Common
