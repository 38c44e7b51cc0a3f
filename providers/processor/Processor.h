#pragma once

#include "CPUMRA.h"
#include "Properties.h"

namespace ZMV {

// A processor of the server. All CIM instances that describe the processor or its parts share one object of this class.
class Processor {
public:
    explicit Processor(CPUMRADataObject const& record);

    std::string getName() const { return "Proc " + std::to_string(number); }
    std::string getLocationText() const; // for example "CPUSocket=1 on System Mainboard"
    std::string getDescription() const;
    operationalStatus getStatus() const;

    // Adds the properties "OperationalStatus", "HealthState" and "StatusDescriptions". Cores, threads and caches have
    // the status of their processor, so their instances use this function, too.
    void addStatusProperties(CmpiCpp::CmpiInstance& instance) const;
    // Adds the property "Characteristics", which shows whether the processor supports 64-bit instructions.
    void addCharacteristics(CmpiCpp::CmpiInstance& instance) const;

    CPUMRADataObject data; // Each pass replaces this record by a new one.
    unsigned int const number;
    physloc_t const location;
};

} // namespace ZMV
