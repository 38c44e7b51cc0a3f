// What a location record of the BMC says, as texts, identifiers and CIM location arrays.
#pragma once

#include "orbmc.h"
#include "pcidev.h"

#include <string>
#include <vector>

namespace ZMV {

// Byte 4 of a location numbers a cell or a blade, depending on the kind of server. The BMC has to tell it once; until
// it does, texts and codes of locations with such a number are not to be had, and each call asks it again. Everything
// else, identifiers above all, is made of the location alone.
class ZMVPhysloc {
public:
    ZMVPhysloc() = delete;

    // What a location is within its type. These are the kinds that PCI devices have; other types have kinds of their
    // own, some with the same numbers.
    enum Kind : int { external = 0, inSlot = 5, embedded = 8 };
    static int kindOf(physloc_t const& location) { return location.bytes[0] & 0x0F; }

    // Uses of the PCI lists (bit 0 of the flags) spare getPCIPhysloc their reading; each init, a failed one too, is to
    // be followed by a close with the same flags. Bit 1 asks the BMC beforehand. 0: all is well.
    static int init(int const& flags);
    static int close(int const& flags);

    // "CPUSocket=1 on System Mainboard"; "Unknown Physical Location" for a record of an unknown type, or when the BMC
    // has to be asked and doesn't answer.
    static std::string physlocToHWLocation(physloc_t const& location);

    // Appends a value and a code for each part of the location that is set. 0 done; 2 the BMC has to be asked and
    // doesn't answer, nothing appended. The text is that of BMC_physloc_to_str; any other gives 1 and appends nothing.
    static int createLocationInfoVectors(physloc_t const& location, std::vector<std::string>* values,
                                         std::vector<unsigned short>* codes);
    static int createLocationInfoVectors(std::string const& location, std::vector<std::string>* values,
                                         std::vector<unsigned short>* codes);

    // "VRT:ZMV_Thing:2-1": the values from last to first, or the number when there are none. Needs no BMC.
    static std::string physlocToUniqueID(std::string const& name, physloc_t const& location, int const& number);

    // The slot or onboard device that a PCI function belongs to. 0 found; 1 not, the location is the null location.
    static int getPCIPhysloc(pcidev_t const& address, physloc_t& location);
};

} // namespace ZMV
