// Converts the BMC's location records to strings, identifiers and the arrays that CIM uses for locations. A location
// record describes where a part of the server is.
#pragma once

#include "orbmc.h"
#include "pcidev.h"

#include <string>
#include <vector>

namespace ZMV {

// Byte 4 of a location is the number of a cell or of a blade, depending on the server. Cells are separate units with
// processors and memory. Only the BMC can report whether the server has cells. physlocToHWLocation and
// createLocationInfoVectors need this information if a location has a number in byte 4. In this case, they query the
// BMC, and fail if it doesn't respond. After the first response, they don't need the BMC any more.
class ZMVPhysloc {
public:
    ZMVPhysloc() = delete;

    // The kind of a location is stored in the low four bits of byte 0. The high four bits contain the type, for example
    // PCI devices or fans. Each type has its own kinds. These are the kinds of PCI devices. For an unknown location
    // (BMC_physloc_NULL), getKind also returns `external`.
    enum Kind : int { external = 0, inSlot = 5, embedded = 8 };
    static int getKind(physloc_t const& location) { return location.bytes[0] & 0x0F; }

    // Prepares the class according to the flags. This is optional, but makes other functions faster:
    // - Bit 0: Lets getPCIPhysloc keep the lists of PCI devices until close is called. Otherwise, getPCIPhysloc reads
    //   them with each call.
    // - Bit 1: Reads from the BMC whether the server has cells or blades.
    // Returns 1 if bit 1 is set and the BMC hasn't responded yet, otherwise 0. Call close once for each call of init,
    // with the same flags, even if init has failed.
    static int init(int const& flags);
    static int close(int const& flags);

    // Returns a string like "CPUSocket=1 on System Mainboard". Returns "Unknown Physical Location" if the type or kind
    // of the location is unknown, or if byte 4 contains a number and the BMC hasn't responded yet.
    static std::string physlocToHWLocation(physloc_t const& location);

    // Appends a value and a code for each number that the location contains. The code shows what the number belongs to,
    // for example a slot or a cabinet. Appends nothing on failure, or if the type or kind of the location is unknown.
    // Returns:
    // - 0: success
    // - 1: the string is not in the format of BMC_physloc_to_str
    // - 2: byte 4 contains a number, and the BMC hasn't responded yet
    static int createLocationInfoVectors(physloc_t const& location, std::vector<std::string>* values,
                                         std::vector<unsigned short>* codes);
    static int createLocationInfoVectors(std::string const& location, std::vector<std::string>* values,
                                         std::vector<unsigned short>* codes);

    // Returns an identifier like "VRT:ZMV_Thing:2-1", which contains `name` and the numbers of the location. The
    // numbers begin with the outermost enclosure. If the location contains no numbers, or if its type or kind is
    // unknown, `number` is used instead. This function doesn't access the BMC.
    static std::string physlocToUniqueID(std::string const& name, physloc_t const& location, int const& number);

    // Finds the location of the slot or onboard device to which a PCI function belongs. Returns 0 on success. If the
    // function belongs to neither of them, sets `location` to BMC_physloc_NULL and returns 1.
    static int getPCIPhysloc(pcidev_t const& address, physloc_t& location);
};

} // namespace ZMV
