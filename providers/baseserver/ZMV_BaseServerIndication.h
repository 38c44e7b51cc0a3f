#pragma once

#include "AlertSender.h"

#include <string>
#include <vector>

namespace ZMV {

// What the power-on self test found at the last start: a text for each code.
struct PostErrors {
    std::vector<unsigned char> codes;
    std::vector<std::string> messages;
};

class ZMV_BaseServerIndication {
public:
    ZMV_BaseServerIndication(Logger const& logger, std::string const& nameSpace);

    // The errors go with the alert about them only.
    void sendIndication(int event, PostErrors const& postErrors, CmpiCpp::CmpiContext const& context);

private:
    AlertSender _sender;
};

} // namespace ZMV
