// What a location record of the BMC says, as texts, identifiers and CIM location arrays.
#pragma once

#include "orbmc.h"
#include "pcidev.h"

#include <string>
#include <vector>

namespace ZMV {

// How a location is named depends on the kind of server, so every text needs the BMC. All users share one handle; each
// operation opens it when it is closed, so a BMC that was away may come back.
class ZMVPhysloc {
public:
    ZMVPhysloc() = delete;

    // Uses of the PCI lists (bit 0 of the flags) and of the BMC (bit 1) spare the single operations their opening. Each
    // init, a failed one too, is to be followed by a close with the same flags. 0: all is well.
    static int init(int const& flags);
    static int close(int const& flags);

    // "CPUSocket=1 on System Mainboard"; "Unknown Physical Location" without a BMC or for a record of an unknown type.
    static std::string physlocToHWLocation(physloc_t const& location);

    // Appends a value and a code for each part of the location that is set. 0 done; 2 no BMC, nothing appended. The
    // text is that of BMC_physloc_to_str; any other gives 1 and appends nothing.
    static int createLocationInfoVectors(physloc_t const& location, std::vector<std::string>* values,
                                         std::vector<unsigned short>* codes);
    static int createLocationInfoVectors(std::string const& location, std::vector<std::string>* values,
                                         std::vector<unsigned short>* codes);

    // "VRT:ZMV_Thing:2-1": the values from last to first, or the number when there are none.
    static std::string physlocToUniqueID(std::string const& name, physloc_t const& location, int const& number);

    // The slot or onboard device that a PCI function belongs to. 0 found; 1 not, the location is the null location.
    static int getPCIPhysloc(pcidev_t const& address, physloc_t& location);
};

} // namespace ZMV
