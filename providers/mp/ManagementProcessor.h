#pragma once

#include "MPMRA.h"
#include "PolledValue.h"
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
    mpEnabledEnum enabled() const;

    // These ask the processor: for all that changes and what it has not told yet, once a pass; for the state, unknown
    // when it doesn't answer; for the firmware, whose version stays as it was then.
    void refresh();
    State readState();
    bool refreshFirmware();
    // Two passes have got no answer about the network interface, or there was none ever.
    bool isSilent() const { return !_condition.current(); }

    MPMRADataObject const& data() const { return _data; }

private:
    std::optional<mpNICCondEnum> readCondition();

    MPMRA& _adapter;
    MPMRADataObject _data;
    unsigned int const _number;
    PolledValue<mpNICCondEnum> _condition;
};

} // namespace ZMV
