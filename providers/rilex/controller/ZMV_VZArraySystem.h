#pragma once

#include "Identifiable.h"
#include "elements.h"

namespace ZMV {

// A controller with all that hangs on it. Its status follows with each pass.
class ZMV_VZArraySystem final : public NamedElement, public Identifiable {
public:
    ZMV_VZArraySystem(Publisher const& publisher, Controller const& controller);

    void manageDynamic(Pass&) override;
    int identify(unsigned tenthsOfSeconds) const override;

    operationalStatus status() const { return _status.status; }
    bool isToldWhole() const; // whether the controller tells all that the status is made of

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
    ElementStatus _status;
};

} // namespace ZMV
