#pragma once

#include "MPMRA.h"
#include "PolledValue.h"
#include "Properties.h"

namespace ZMV {

// A management processor. All CIM instances that describe the same management processor share one object of this class.
class ManagementProcessor {
public:
    // The condition of the network interface (NIC), and the statuses that follow from it.
    struct State {
        mpNICCondEnum nicCondition;
        operationalStatus processorStatus;
        operationalStatus nicStatus;
        char const* nicStatusText;
    };

    ManagementProcessor(MPMRA& adapter, MPMRADataObject const& record, unsigned int number);

    std::string makeId(char const* className) const; // for example "VRT:ZMV_MPFirmware:1"
    std::string getProductName() const;
    std::string getLabel() const; // for example "Integrated Farwatch 3 (Mirel 3) (Active)"
    mpEnabledEnum getEnabledState() const;

    // Updates data that can change, such as the reported problems and the condition of the network interface, but not
    // the firmware version. Also reads all data that could not be read before. Call this function once in each pass.
    void updateData();
    // Reads the condition of the network interface, and returns the state for this condition. If the condition can't be
    // read, returns the state for the last known condition. Returns an unknown state if the last two passes have also
    // failed to read the condition, or if it has never been read.
    State readState();
    // Reads the version and the date of the firmware. Returns false if they can't be read.
    bool updateFirmwareVersion();
    // Returns true if the condition of the network interface has never been read, or if the last two passes have failed
    // to read it.
    bool isNicConditionUnknown() const { return !_nicCondition.current(); }

    MPMRADataObject const& getData() const { return _data; }

private:
    std::optional<mpNICCondEnum> readNicCondition();

    MPMRA& _adapter;
    MPMRADataObject _data;
    unsigned int const _number;
    PolledValue<mpNICCondEnum> _nicCondition;
};

} // namespace ZMV
