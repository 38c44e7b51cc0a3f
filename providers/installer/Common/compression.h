// Whole streams in zlib's form. False: the input is damaged, or too large.
#pragma once

#include "Streams.h"

namespace Common {

// Reads gzip's form too. Nothing is written unless everything fits into 32 MB.
bool inflateStream(CountedPtr<InputStream> const& in, CountedPtr<OutputStream> const& out);
bool deflateStream(CountedPtr<InputStream> const& in, CountedPtr<OutputStream> const& out);

} // namespace Common
