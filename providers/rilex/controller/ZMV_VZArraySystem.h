#pragma once

#include "Identifiable.h"
#include "elements.h"

namespace ZMV {

// Represents a controller with all of its drives, volumes and enclosures. Its status includes all of these parts.
class ZMV_VZArraySystem final : public NamedElement, public Identifiable {
public:
    ZMV_VZArraySystem(Publisher const& publisher, Controller const& controller);

    void manageDynamic(Pass&) override;
    Drives getDrives() const override;

    operationalStatus getStatus() const { return _status.status; }
    // Returns true if the current data of the controller and all of its devices is known. Otherwise, getStatus()
    // returns "unknown", unless the known parts have a worse status.
    bool isStateCompletelyKnown() const;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
    ElementStatus _status;
};

} // namespace ZMV
