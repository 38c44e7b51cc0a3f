#pragma once

#include "Element.h"
#include "Pass.h"
#include "PolledValue.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

namespace ZMV {

// A group of fans or power supplies that stand in for each other. Follows the group's state and raises the alerts that
// a change asks for.
class RedundancySet : public IdentifiedElement {
public:
    enum State : int { unknown = 0, redundant = 1, degraded = 2, lost = 3, failed = 4 };

    // A group as its adapter delivers it.
    struct Group {
        int number; // 1 for the first group: alerts name it
        int id;     // identifiers, captions and the group's devices name it
        std::optional<uint32_t> minNumberNeeded;
        std::optional<uint32_t> maxNumberSupported;
        std::function<std::optional<int>()> readState; // live
    };

    // What the classes say differently.
    struct Texts {
        char const* caption;     // ends in the group's id
        char const* description; // follows the caption
    };

    RedundancySet(Publisher const& publisher, char const* className, Group const& group, Texts const& texts);

    void manageDynamic(Pass& pass) final;

    int id() const { return _group.id; }
    int getState() const { return _state.current().value_or(unknown); }
    bool hasStoppedResponding() const { return _state.lastKnown() && !_state.isKnown(); }

    // For the status of the whole: lost redundancy doesn't count when the set is counted for the first time, nor in a
    // group that has had none since the provider started.
    bool affectsStatusWhenLost() const { return _wasCounted && _hadRedundancy; }
    void markIncludedInStatus() { _wasCounted = true; }

protected:
    // The events that a change raises, and the alert about one.
    virtual std::vector<int> findEvents(Change const& change) const = 0;
    virtual Alert makeAlert(int event) const = 0;

    Group const _group;

private:
    void refresh();
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Texts const _texts;
    PolledValue<int> _state;
    std::optional<int> _lastState; // what alerts compare with
    bool _hadRedundancy = false;
    bool _wasCounted = false;
};

} // namespace ZMV
