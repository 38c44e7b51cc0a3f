#include "baseServerAlerts.h"

#include "ZMVUtil.h"

#include <algorithm>

namespace ZMV {

namespace {

// The other events have none.
constexpr struct Trap {
    int event;
    int number;
} traps[] = {
    {automaticRecovery, 6025},
    {thermalShutdown, 6026},
    {postErrors, 6027},
};

std::vector<TrapVariable> trapOf(int event)
{
    auto const* const trap = std::ranges::find(traps, event, &Trap::event);
    if (trap == std::end(traps))
        return {};
    return {{"TrapID", trap->number, ".0." + std::to_string(trap->number)},
            {"sysName", ZMVUtil::getHostName(), ""},
            {"tlvHoTrapFlags", 8, ""}};
}

// Two for each error.
std::vector<JQAlertIndication::Variable> variablesOf(PostErrors const& errors)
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

Alert baseServerAlert(int event, PostErrors const& errors)
{
    return {.alertClass = {"ZMV_BaseServerIndication", 3},
            .event = event,
            .hasNumberInSummary = event < automaticRecovery,
            .element = "",
            .variables = event == postErrors ? variablesOf(errors) : std::vector<JQAlertIndication::Variable>(),
            .trap = trapOf(event)};
}

} // namespace ZMV
