#pragma once

#include "MPMRA.h"
#include "Properties.h"

namespace ZMV {

// One management processor, as all of its instances see it.
class ManagementProcessor {
public:
    // What the condition of the network interface says of the processor and of the interface itself.
    struct State {
        mpNICCondEnum condition;
        operationalStatus processor;
        operationalStatus network;
        char const* networkText;
    };

    ManagementProcessor(MPMRA& adapter, MPMRADataObject const& given, unsigned int number);

    std::string id(char const* className) const;
    std::string product() const;
    std::string label() const; // the product, and whether it is active
    bool isEnabled() const;

    // These ask the processor. When it doesn't answer, what is known stays; the last two then say so.
    State readState();
    void complete(); // with what it did not tell at first
    bool refreshSecurity();
    bool refreshFirmware();

    MPMRADataObject const& data() const { return _data; }

private:
    MPMRA& _adapter;
    MPMRADataObject _data;
    unsigned int const _number;
};

} // namespace ZMV
