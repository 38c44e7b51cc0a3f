#pragma once

#include "ComputerSystemMRA.h"
#include "Element.h"
#include "ZELMRA.h"

#include <memory>

namespace ZMV {

// The server to which the log belongs. Each log entry publishes some data of this server.
struct LogOwner {
    std::string hostName;
    ComputerSystemMRADataObject data;
};

// Publishes an entry of the hardware event log, as it was when the log was last read.
class ZMV_ZELLogEntry final : public IdentifiedElement {
public:
    ZMV_ZELLogEntry(Publisher const& publisher, std::unique_ptr<ZELMRADataObject const> entry,
                    std::shared_ptr<LogOwner const> owner);

    int getNumber() const; // the number of the entry in the log of the BMC, or -1 if it is unknown

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::unique_ptr<ZELMRADataObject const> const _entry;
    std::string const _description; // stored here, since it may be unavailable after the log has been cleared
    std::shared_ptr<LogOwner const> const _owner;
};

} // namespace ZMV
