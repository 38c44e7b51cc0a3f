#pragma once

#include "CPUMRA.h"
#include "Properties.h"

namespace ZMV {

// A processor of the server. All CIM instances that describe the processor or its parts share one object of this class.
class Processor {
public:
    explicit Processor(CPUMRADataObject const& record);

    std::string getName() const { return "Proc " + std::to_string(number); }
    std::string getLocationText() const; // "CPUSocket=1 on System Mainboard"
    std::string getDescription() const;
    operationalStatus getStatus() const;

    // Adds "OperationalStatus", "HealthState" and "StatusDescriptions". The cores, threads and caches of a processor
    // publish the same status as the processor.
    void addStatusProperties(CmpiCpp::CmpiInstance& instance) const;
    // Adds "Characteristics", which shows whether the processor is capable of 64 bits.
    void addCharacteristics(CmpiCpp::CmpiInstance& instance) const;

    CPUMRADataObject data; // replaced in each pass
    unsigned int const number;
    physloc_t const location;
};

} // namespace ZMV
