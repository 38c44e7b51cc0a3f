#pragma once

#include "AlertSender.h"
#include "Element.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

namespace ZMV {

// A group of fans or power supplies that stand in for each other. Follows the group's state and raises the alerts that
// a change asks for; always visible.
class RedundancySet : public Element {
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
        char const* passBegins;  // log lines that end in whether the group has had no redundancy since the start
        char const* passEnds;
    };

    RedundancySet(Logger const& logger, std::string const& nameSpace, std::string const& className, Group const& group,
                  Texts const& texts);

    bool manageDynamic(Pass const& pass) final;

    int id() const { return _group.id; }
    int getState() const { return _state; }
    // The group has been without redundancy since the provider started.
    bool isBootedNonRedundant() const { return _bootedNonRedundant; }
    // Until the set has counted once in the status of its collection.
    bool isNotYetCounted() const { return _notYetCounted; }
    void clearNotYetCounted() { _notYetCounted = false; }

protected:
    virtual void sendAlerts(Change const& change, Pass const& pass) = 0;

    Group const _group;

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) override;
    void addProperties(CmpiCpp::CmpiInstance& instance) override;

    Texts const _texts;
    int _state = redundant;
    bool _notYetCounted = true;
    bool _bootedNonRedundant = false;
};

} // namespace ZMV
