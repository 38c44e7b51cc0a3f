#include "ZMV_BaseServerIndication.h"

#include "Properties.h"

namespace ZMV {

namespace {

constexpr int postErrorEvent = 202;

std::vector<TrapVariable> trapOf(int event)
{
    if (event < 200 || event > postErrorEvent)
        return {};
    int const trap = 6025 + event - 200;
    return {{"TrapID", trap, ".0." + std::to_string(trap)},
            {"sysName", ZMVUtil::getHostName(), ""},
            {"tlvHoTrapFlags", 8, ""}};
}

// Two variables for each error.
void addVariables(CmpiCpp::CmpiInstance& instance, PostErrors const& errors)
{
    std::vector<std::string> names;
    std::vector<uint16_t> types;
    std::vector<std::string> values;
    for (size_t i = 0; i < errors.codes.size(); ++i) {
        names.insert(names.end(), {"POST Error Code", "POST Error String"});
        types.insert(types.end(), {3, 1});
        values.push_back(std::to_string(errors.codes[i]));
        values.push_back(i < errors.messages.size() ? errors.messages[i] : "");
    }
    instance.addProperty("VariableNames", textArray(names));
    instance.addProperty("VariableTypes", numberArray(types));
    instance.addProperty("VariableValues", textArray(values));
}

} // namespace

ZMV_BaseServerIndication::ZMV_BaseServerIndication(Logger const& logger, std::string const& nameSpace)
    : _sender(logger, nameSpace, "ZMV_BaseServerIndication", {"BaseServer", "base server"}, 3)
{
}

void ZMV_BaseServerIndication::sendIndication(int event, PostErrors const& postErrors,
                                              CmpiCpp::CmpiContext const& context)
{
    Alert alert = {event};
    alert.numbered = event < 200;
    alert.element = "";
    alert.trap = trapOf(event);
    if (event == postErrorEvent && !postErrors.codes.empty())
        alert.addProperties = [&](auto& instance) { addVariables(instance, postErrors); };
    _sender.send(context, alert);
}

} // namespace ZMV
