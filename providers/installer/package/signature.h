#pragma once

#include "Logger.h"

#include <cstdio>
#include <string>

namespace ZMV {

// Returns whether the signature was made for this file with a trusted key. The signature must have the format that
// "openssl dgst" writes: ECDSA with the curve P-256 and SHA-256. The trusted public keys are in
// "/etc/cim/InstallerKeys.pem". If anyone but root can write to that file, no key is trusted.
bool hasValidSignature(Logger const& logger, std::FILE* file, std::string const& signature);

} // namespace ZMV
