#pragma once

#include "CPUMRA.h"
#include "Properties.h"

namespace ZMV {

// One processor, as all of its instances see it.
class Processor {
public:
    explicit Processor(CPUMRADataObject const& given);

    std::string name() const { return "Proc " + std::to_string(number); }
    std::string position() const; // readable
    std::string description() const;
    operationalStatus status() const;

    // Its cores, threads and caches are as well as the processor.
    void addAllStatusProperties(CmpiCpp::CmpiInstance& instance) const;
    void addCharacteristics(CmpiCpp::CmpiInstance& instance) const;

    CPUMRADataObject data; // as of the last pass
    unsigned int const number;
    physloc_t const location;
};

} // namespace ZMV
