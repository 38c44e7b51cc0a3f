#pragma once

#include "PCIMRI.h"

#include <string>
#include <unordered_map>

// The names of a PCI device. Unknown names are empty.
struct PciNames {
    std::string vendor;
    std::string device;
    std::string subsystem;
};

// The names of all known PCI devices, by their IDs.
class PciIds {
public:
    PciIds(); // reads the names from the file pci.ids of the host

    PciNames getNames(PCIFunction const& device) const;

private:
    std::string findName(std::string const& key) const;

    // The names of vendors, devices and subsystems. The key of a vendor is its ID, for example "1a2b". The key of a
    // device is the ID of its vendor followed by its own ID: "1a2b3c4d". The key of a subsystem begins with the key of
    // its device.
    std::unordered_map<std::string, std::string> _names;
};
