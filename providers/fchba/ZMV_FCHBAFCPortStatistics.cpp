/*
 * Reports the traffic and error counters of a port. Each request first lets the adapter refresh
 * its ports, and then copies the counters from the record that all instances of this adapter
 * share.
 */
#include "ZMV_FCHBAFCPortStatistics.h"

namespace ZMV {

void ZMV_FCHBAFCPortStatistics::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint64_t bytesInWord = 4;
    // This must come before the counters are read. Otherwise, the client would get the values of
    // the last pass or of an earlier query.
    _port->adapter->updatePortsForClient(_logger);
    auto const& adapter = *_port->adapter->record;
    auto const& port = _port->getRecord();

    instance.addProperty("ElementName", adapter.getModelDescription());
    instance.addProperty("SampleInterval", CmpiCpp::makeCmpiDateTime(ZMVUtil::broker(), 0, true));
    // The library counts words, but the properties are in bytes: 1000 transmitted words are
    // reported as 4000 bytes. The 64-bit constant makes the multiplication use at least 64 bits.
    instance.addProperty("BytesTransmitted", bytesInWord * port.getTxWords());
    instance.addProperty("BytesReceived", bytesInWord * port.getRxWords());
    instance.addProperty("PacketsTransmitted", port.getTxFrames());
    instance.addProperty("PacketsReceived", port.getRxFrames());
    instance.addProperty("CRCErrors", port.getInvalidCRCCount());
    instance.addProperty("DumpedFrames", port.getDumpedFrames());
    instance.addProperty("ErrorFrames", port.getErrorFrames());
    instance.addProperty("InvalidTransmissionWords", port.getInvalidTxWordCount());
    instance.addProperty("LinkFailures", port.getLinkFailureCount());
    instance.addProperty("LIPCount", port.getLIPCount());
    instance.addProperty("LossOfSignalCounter", port.getLossOfSignalCount());
    instance.addProperty("LossOfSyncCounter", port.getLossOfSyncCount());
    instance.addProperty("NOSCount", port.getNOSCount());
    instance.addProperty("PrimitiveSeqProtocolErrCount", port.getPrimitiveSeqProtocolErrCount());
}

} // namespace ZMV
