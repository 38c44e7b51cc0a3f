#pragma once

#include "CmpiResults.h"

#include <cstdint>
#include <map>
#include <string>

namespace ZMV {

// The last status that each class of the other providers has posted.
using ClassStatus = std::map<std::string, uint16_t>;

// Completes the computer system on its way to the client with what was posted: each status, and before them the
// server's own, which is as bad as the worst of them, and not OK while subsystems may be missing. Instances of other
// classes pass as they are.
class AddOpStatusInstanceResult final : public CmpiCpp::CmpiInstanceResult {
public:
    AddOpStatusInstanceResult(CmpiCpp::CmpiInstanceResult& result, ClassStatus const& posted, bool areAllFound)
        : _result(result), _posted(posted), _areAllFound(areAllFound)
    {
    }

    void deliver(CmpiCpp::CmpiInstance const& instance) override;

private:
    CmpiCpp::CmpiInstanceResult& _result;
    ClassStatus const _posted;
    bool const _areAllFound;
};

} // namespace ZMV
