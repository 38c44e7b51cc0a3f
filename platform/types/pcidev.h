#pragma once

#include <cstdint>

// The address of one function of a PCI device.
struct pcidev_t {
    int32_t segment;
    int32_t bus;
    int32_t device;
    int32_t function;
    friend bool operator==(pcidev_t const&, pcidev_t const&) = default;
};
