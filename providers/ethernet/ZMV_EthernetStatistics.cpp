/*
 * Copies the traffic and error counters of a port into an instance, together with the port's name
 * and description. The counters are passed on as they are, without scaling or differences from
 * earlier readings.
 */
#include "ZMV_EthernetStatistics.h"

namespace ZMV {

void ZMV_EthernetStatistics::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    ethStats_st counters;
    // One call supplies the counters and their time, so all the numbers below belong to the same
    // reading.
    _port->record.getEthStats(counters);
    addSameValue(instance, {"Caption", "ElementName"}, _port->getProductName());
    instance.addProperty("Description", _port->getDescription());
    // The time is passed on unconverted, so it must already be in the unit that makeCmpiDateTime()
    // expects.
    instance.addProperty("StatisticTime", CmpiCpp::makeCmpiDateTime(ZMVUtil::broker(), counters.time));
    // The last argument makes this an interval, here of length zero, instead of a point in time.
    instance.addProperty("SampleInterval", CmpiCpp::makeCmpiDateTime(ZMVUtil::broker(), 0, true));
    instance.addProperty("BytesTransmitted", counters.bytesTransmitted);
    instance.addProperty("BytesReceived", counters.bytesReceived);
    instance.addProperty("PacketsTransmitted", counters.packetsTransmitted);
    instance.addProperty("PacketsReceived", counters.packetsReceived);
    instance.addProperty("AlignmentErrors", counters.alignmentErrors);
    instance.addProperty("FCSErrors", counters.fcsErrors);
    instance.addProperty("SingleCollisionFrames", counters.singleCollisionFrames);
    instance.addProperty("MultipleCollisionFrames", counters.multipleCollisionFrames);
    instance.addProperty("DeferredTransmissions", counters.deferredTransmissions);
    instance.addProperty("LateCollisions", counters.lateCollisions);
    instance.addProperty("ExcessiveCollisions", counters.excessiveCollisions);
    instance.addProperty("InternalMACTransmitErrors", counters.internalMACTransmitErrors);
    instance.addProperty("InternalMACReceiveErrors", counters.internalMACReceiveErrors);
}

} // namespace ZMV
