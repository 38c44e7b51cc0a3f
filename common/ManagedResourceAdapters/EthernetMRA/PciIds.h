#pragma once

#include "PCIMRI.h"

#include <string>
#include <unordered_map>

// Empty where the list says nothing.
struct PciNames {
    std::string vendor;
    std::string device;
    std::string subsystem;
};

// The host's list of PCI ids, which gives devices their names.
class PciIds {
public:
    PciIds(); // reads the list

    PciNames namesOf(PCIFunction const& device) const;

private:
    std::string find(std::string const& ids) const;

    std::unordered_map<std::string, std::string> _names; // by all ids up to the named one: "1a2b3c4d"
};
