#pragma once

#include "Logger.h"

#include <cstdio>
#include <string>

namespace ZMV {

// Whether the signature is one of the file (ECDSA over the curve P-256 and SHA-256, as "openssl dgst" writes it) by one
// of the public keys in "/etc/cim/InstallerKeys.pem", which only root may write.
bool isSigned(Logger const& logger, std::FILE* file, std::string const& signature);

} // namespace ZMV
