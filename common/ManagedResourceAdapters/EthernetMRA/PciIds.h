#pragma once

#include "PCIMRI.h"

#include <string>
#include <unordered_map>

// The names of a PCI device. A name is empty if the list doesn't contain it.
struct PciNames {
    std::string vendor;
    std::string device;
    std::string subsystem;
};

// The names of all known PCI devices, by their IDs.
class PciIds {
public:
    PciIds(); // reads the file pci.ids of the host

    PciNames getNames(PCIFunction const& device) const;

private:
    std::string findName(std::string const& ids) const;

    // The keys are the IDs of a vendor, a device or a subsystem, after the IDs of the levels above: "1a2b3c4d".
    std::unordered_map<std::string, std::string> _names;
};
