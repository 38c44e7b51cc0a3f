#pragma once

#include "Element.h"
#include "Pass.h"
#include "PolledValue.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

namespace ZMV {

// A group of fans or power supplies that can replace each other. Each pass reads the state of the group, and raises
// alerts if the state has changed.
class RedundancySet : public IdentifiedElement {
public:
    enum State : int { unknown = 0, redundant = 1, degraded = 2, lost = 3, failed = 4 };

    // The data of a group, which the provider has read from an adapter.
    struct Group {
        int number; // the number of the group in alerts; the first group has the number 1
        int id;     // identifies the group in CIM instances and in the records of its devices
        std::optional<uint32_t> minNumberNeeded;
        std::optional<uint32_t> maxNumberSupported;
        std::function<std::optional<int>()> readState; // returns std::nullopt if the hardware doesn't report the state
    };

    // Texts that differ between fans and power supplies.
    struct Texts {
        char const* caption;     // is followed by the ID of the group
        char const* description; // is appended to the caption
    };

    RedundancySet(Publisher const& publisher, char const* className, Group const& group, Texts const& texts);

    void manageDynamic(Pass& pass) final;

    int id() const { return _group.id; }
    int getState() const { return _state.current().value_or(unknown); }
    // Returns true if the state was known earlier, but the last two attempts to read it have failed.
    bool hasStoppedResponding() const { return _state.lastKnown() && !_state.isKnown(); }

    // Returns whether the PluggedCollection is degraded while the redundancy of this group is lost. This is the case if
    // the provider has read a state other than `lost` since it started, and if the collection has already calculated
    // its status at least once.
    bool affectsStatusWhenLost() const { return _wasIncludedInStatus && _hadRedundancy; }
    // Must be called by the collection after it has calculated its status (see affectsStatusWhenLost()).
    void markIncludedInStatus() { _wasIncludedInStatus = true; }

protected:
    // Returns the IDs of the events that must be reported after a change of the state. manageDynamic() calls
    // makeAlert() with each ID.
    virtual std::vector<int> findEvents(Change const& change) const = 0;
    virtual Alert makeAlert(int event) const = 0;

    Group const _group;

private:
    void updateState();
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Texts const _texts;
    PolledValue<int> _state;
    std::optional<int> _lastState; // the state with which the next pass compares the new state
    bool _hadRedundancy = false;
    bool _wasIncludedInStatus = false;
};

} // namespace ZMV
