#pragma once

#include "Identifiable.h"
#include "elements.h"

namespace ZMV {

// Represents a controller with all of its drives, volumes and enclosures. Its status includes their status.
class ZMV_VZArraySystem final : public NamedElement, public Identifiable {
public:
    ZMV_VZArraySystem(Publisher const& publisher, Controller const& controller);

    void manageDynamic(Pass&) override;
    int blinkDrives(unsigned tenthsOfSeconds) const override;

    operationalStatus getStatus() const { return _status.status; }
    // Returns false if the status is incomplete, because some data of the controller or its devices couldn't be read.
    bool isStateCompletelyKnown() const;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
    ElementStatus _status;
};

} // namespace ZMV
