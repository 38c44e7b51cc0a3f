// Functions that compress or decompress a complete stream with zlib. They return false on failure.
#pragma once

#include "Streams.h"

namespace Common {

// Decompresses data in zlib or gzip format. Fails without writing anything if the data is damaged or incomplete, or if
// the result is larger than 32 MB.
bool inflateStream(CountedPtr<InputStream> const& in, CountedPtr<OutputStream> const& out);
// Compresses to the zlib format.
bool deflateStream(CountedPtr<InputStream> const& in, CountedPtr<OutputStream> const& out);

} // namespace Common
