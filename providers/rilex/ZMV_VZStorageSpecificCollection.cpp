#include "ZMV_VZStorageSpecificCollection.h"

#include "ZMV_VZArraySystem.h"

namespace ZMV {

void ZMV_VZStorageSpecificCollection::updateStatus(CmpiManagedInstanceCollection const& instances, bool isComplete)
{
    using enum operationalStatus;
    auto worst = isComplete ? ok : error;
    for (unsigned int i = 0; i < instances.size(); ++i) {
        if (auto const* const system = dynamic_cast<ZMV_VZArraySystem const*>(instances.getManagedInstance(i)))
            worst = updateWorst(worst, system->status() == unknown ? error : system->status());
    }
    if (worst != _status)
        _logger.info("Controller Operational Status change, Old: %d New: %d", static_cast<int>(_status),
                     static_cast<int>(worst));
    _status = worst;
}

void ZMV_VZStorageSpecificCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const* const text =
        _status == operationalStatus::ok ? "Storage Arrays are operating properly"
        : _status == operationalStatus::degraded
            ? "One or more of the Array Controllers are not OK but not failed, one or more of the Storage Enclosures "
              "are not OK but not failed, one or more of the physical drives are not OK or one or more of the logical "
              "drives are not OK but not failed"
            : "One or more of the Array Controllers have failed, one or more of the Storage Enclosures have failed, "
              "one or more of the logical drives have failed";
    addEach(instance, {"Caption", "Description", "ElementName"}, "Storage Array Consolidated Status");
    addGroupStatus(instance, {{_status, text}});
}

} // namespace ZMV
