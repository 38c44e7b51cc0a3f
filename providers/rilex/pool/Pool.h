#pragma once

#include "Controller.h"
#include "Element.h"

namespace ZMV {

// All drives of a controller are published as a single array, which has this name.
inline constexpr char const* onlyArrayName = "1";

// Returns an ID like "ZMV_VZStoragePool-1-1", which consists of the class name, the number of the controller and the
// name of the array. If `arrayName` is empty, the ID ends after the number of the controller.
std::string makePoolId(char const* className, Controller const& controller, std::string const& arrayName);

// Base class of the two storage pools of a controller. Each of them contains the storage space of all drives.
class Pool : public IdentifiedElement {
public:
    Pool(Publisher const& publisher, char const* className, Controller const& controller, std::string arrayName)
        : IdentifiedElement(publisher, className, makePoolId(className, controller, arrayName)),
          _controller(controller),
          _arrayName(std::move(arrayName))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const final;

    Controller const& _controller;
    std::string const _arrayName; // empty for the primordial pool
};

} // namespace ZMV
