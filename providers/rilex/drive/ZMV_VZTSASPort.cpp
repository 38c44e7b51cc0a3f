#include "ZMV_VZTSASPort.h"

namespace ZMV {

void ZMV_VZTSASPort::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"ElementName", "Caption"}, _name);
    addSASPortProperties(instance, "Target port is operating properly");
}

} // namespace ZMV
