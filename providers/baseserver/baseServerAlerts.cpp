#include "baseServerAlerts.h"

#include "ZMVUtil.h"

#include <algorithm>

namespace ZMV {

namespace {

// The SNMP traps of the events. An event that is not listed has no trap.
constexpr struct Trap {
    int event;
    int number;
} traps[] = {
    {automaticRecovery, 6025},
    {thermalShutdown, 6026},
    {postErrors, 6027},
};

std::vector<TrapVariable> makeTrapVariables(int event)
{
    auto const* const trap = std::ranges::find(traps, event, &Trap::event);
    if (trap == std::end(traps))
        return {};
    return {{"TrapID", trap->number, ".0." + std::to_string(trap->number)},
            {"sysName", ZMVUtil::getHostName(), ""},
            {"tlvHoTrapFlags", 8, ""}};
}

// Returns two alert variables for each error: the code and the message of the error.
std::vector<JQAlertIndication::Variable> makePostErrorVariables(PostErrors const& errors)
{
    constexpr uint16_t text = 1, number = 3;
    std::vector<JQAlertIndication::Variable> variables;
    for (size_t i = 0; i < errors.codes.size(); ++i) {
        variables.push_back({"POST Error Code", number, std::to_string(errors.codes[i])});
        variables.push_back({"POST Error String", text, i < errors.messages.size() ? errors.messages[i] : ""});
    }
    return variables;
}

} // namespace

Alert makeBaseServerAlert(int event, PostErrors const& errors)
{
    return {.alertClass = {"ZMV_BaseServerIndication", 3},
            .event = event,
            .hasNumberInSummary = event < automaticRecovery,
            .element = "",
            .variables =
                event == postErrors ? makePostErrorVariables(errors) : std::vector<JQAlertIndication::Variable>(),
            .trap = makeTrapVariables(event)};
}

} // namespace ZMV
