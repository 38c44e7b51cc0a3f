#pragma once

#include "AlertSender.h"
#include "SasHbaMRA.h"

#include <utility>

namespace ZMV {

// What an alert is about.
struct SasSubject {
    std::string name; // for the log
    CmpiManagedInstance const& element;
    std::string firmwareVersion = {};
    std::string location = {};
    std::string manufacturer = {};
    std::string serialNumber = {};
    std::string model = {};
};

// The event that tells of a status; none for a status that is not worth one.
std::optional<int> eventOf(SasCondition adapterStatus);
std::optional<int> eventOf(SasLogDrvStatus status);
std::optional<int> eventOf(SasDriveStatus status);
std::optional<int> eventOf(SasPowerStatus status);
std::optional<int> eventOf(SasFanStatus status);
std::optional<int> eventOf(SasTempSensorStatus status);

class ZMV_SASIndication final : public AlertSender {
public:
    explicit ZMV_SASIndication(Publisher const& by) : AlertSender(by, "ZMV_SASIndication", 0) {}

    // Sends an alert when the status differs from the previous one, which it becomes. Of a thing that is new only what
    // is worse than OK counts.
    template <class Status>
    void follow(Status status, Status& previous, SasSubject const& subject, CmpiCpp::CmpiContext const& context)
    {
        auto const now = static_cast<int>(status);
        auto const before = static_cast<int>(std::exchange(previous, status));
        constexpr int none = 0, ok = 2;
        if (before == none ? now <= ok : now == before)
            return;
        _logger.info("%s: old status %d, new status %d", subject.name.c_str(), before, now);
        if (auto const event = eventOf(status))
            sendIndication(*event, subject, context);
    }

private:
    void sendIndication(int event, SasSubject const& subject, CmpiCpp::CmpiContext const& context);
};

} // namespace ZMV
