#pragma once

#include "ComputerSystemMRA.h"
#include "Element.h"
#include "ZELMRA.h"

#include <memory>

namespace ZMV {

// The server whose log it is.
struct LogOwner {
    std::string hostName;
    ComputerSystemMRADataObject facts;
};

// An entry of the log as it was when the log was read.
class ZMV_ZELLogEntry final : public IdentifiedElement {
public:
    ZMV_ZELLogEntry(Publisher const& publisher, std::unique_ptr<ZELMRADataObject const> entry,
                    std::shared_ptr<LogOwner const> owner);

    int number() const;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::unique_ptr<ZELMRADataObject const> const _entry;
    std::string const _description; // nobody knows it any more once the log is cleared
    std::shared_ptr<LogOwner const> const _owner;
};

} // namespace ZMV
