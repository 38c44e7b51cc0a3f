#include "ZMV_VZTSASPort.h"

namespace ZMV {

void ZMV_VZTSASPort::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"ElementName", "Caption"}, _name);
    addSASPort(instance, "Target port is operating properly");
}

} // namespace ZMV
