/*
 * Publishes the stored status of the collection next to a freshly read status for each management
 * processor. The member properties are parallel arrays: the same index refers to the same
 * processor in all of them.
 */
#include "ZMV_MPConsolidatedStatusView.h"

#include "ZMV_MPCollection.h"
#include "ZMV_ManagementProcessor.h"

namespace ZMV {

void ZMV_MPConsolidatedStatusView::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const& processors = _collection.getProcessors();
    auto const collectionClass = _collection.getClassName().str();
    std::vector<std::string> classes;
    std::vector<std::string> paths;
    std::vector<uint16_t> statuses;
    auto included = CmpiCpp::makeCmpiArray(ZMVUtil::broker(), static_cast<int>(processors.size()), CMPI_boolean);
    for (auto const* processor : processors) {
        // The size of classes is the index of the current processor, 0 in the first pass, so this
        // line must come before the push_back() calls.
        included.setElementAt(static_cast<unsigned int>(classes.size()), processor->isIncluded());
        classes.push_back(processor->getClassName().str());
        paths.push_back(processor->getPath().str());
        statuses.push_back(static_cast<uint16_t>(processor->readStatus()));
    }
    addSameValue(instance, {"ElementName", "Caption"}, "Consolidated Status View for " + collectionClass);
    // This status dates from the last updateStatus() call, so it can differ from what the member
    // statuses read above suggest.
    instance.addProperty("GroupCreationOperationalStatus", static_cast<uint16_t>(_collection.getStatus()));
    instance.addProperty("GroupCreationClassName", collectionClass);
    instance.addProperty("MemberCreationClassNames", makeStringArray(classes));
    instance.addProperty("MemberObjectPaths", makeStringArray(paths));
    instance.addProperty("MemberOperationalStatus", makeUint16Array(statuses));
    instance.addProperty("MemberStatusIncluded", included);
}

} // namespace ZMV
