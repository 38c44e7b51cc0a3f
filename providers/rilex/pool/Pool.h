#pragma once

#include "Controller.h"
#include "Element.h"

namespace ZMV {

// All drives of a controller make one array, which is known by this name.
inline constexpr char const* onlyArray = "1";

// "ZMV_VZStoragePool-1-1": of a controller's array, or of all that it has when the array is empty.
std::string poolId(char const* className, Controller const& controller, std::string const& array);

// The space of a controller's drives.
class Pool : public IdentifiedElement {
public:
    Pool(Publisher const& publisher, char const* className, Controller const& controller, std::string array)
        : IdentifiedElement(publisher, className, poolId(className, controller, array)),
          _controller(controller),
          _array(std::move(array))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const final;

    Controller const& _controller;
    std::string const _array;
};

} // namespace ZMV
