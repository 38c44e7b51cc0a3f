#pragma once

#include "CmpiResults.h"

#include <cstdint>
#include <map>
#include <string>

namespace ZMV {

// The last status of each area of the server, by the class name of the collection that has posted it.
using PostedStatuses = std::map<std::string, uint16_t>;

// Delivers instances to the client, and adds the status properties to the computer system. These contain the status of
// the server as a whole, followed by the posted status of each area. The status of the server is the worst of them. But
// if it would be OK, and an area has an unknown status or some subsystems may not have been found, it is unknown.
// Instances of other classes are not changed.
class AddOpStatusInstanceResult final : public CmpiCpp::CmpiInstanceResult {
public:
    AddOpStatusInstanceResult(CmpiCpp::CmpiInstanceResult& result, PostedStatuses const& postedStatuses,
                              bool areAllSubsystemsFound)
        : _result(result), _postedStatuses(postedStatuses), _areAllSubsystemsFound(areAllSubsystemsFound)
    {
    }

    void deliver(CmpiCpp::CmpiInstance const& instance) override;

private:
    CmpiCpp::CmpiInstanceResult& _result;
    PostedStatuses const _postedStatuses;
    bool const _areAllSubsystemsFound;
};

} // namespace ZMV
