#include "LoggedResults.h"

#include <type_traits>

using namespace CmpiCpp;

namespace {

// Returns the type and the value in the format of the log, for example "[uint16]5".
template <class Number>
std::string formatForLog(Number value)
{
    std::string const kind = std::is_floating_point_v<Number> ? "real" : std::is_signed_v<Number> ? "sint" : "uint";
    return "[" + kind + std::to_string(8 * sizeof value) + "]" + std::to_string(value);
}
std::string formatForLog(bool value)
{
    return value ? "[bool]1" : "[bool]0";
}
std::string formatForLog(char const* text)
{
    return std::string("[char*]") + (text ? text : "(null)");
}
std::string formatForLog(std::string const& text)
{
    return "[string]" + text;
}
std::string formatForLog(CmpiObjectPath const& path)
{
    return "[obj]" + path.str();
}
std::string formatForLog(CmpiData const& data)
{
    return "[" + CmpiData::typeToString(data.getType()) + (data.isArray() ? " array]" : "]") + data.str();
}

// The end of a message about an output argument. Messages about arguments of the types double and bool have never had a
// closing parenthesis. Programs that read the log expect this format.
template <class Value>
constexpr char const* closingParenthesis = std::is_same_v<Value, double> || std::is_same_v<Value, bool> ? "" : ")";

} // namespace

void LoggedInstanceResult::deliver(CmpiInstance const& instance)
{
    try {
        _logger.info("deliver(%s)", instance.getPath().str().c_str());
    } catch (CmpiStatus const& status) {
        // Go on, because the result can also contain instances of other classes.
        _logger.error("can't deliver an instance of %s: %s", instance.getClassName().c_str(), status.str().c_str());
        return;
    }
    _inner.deliver(instance);
    ++_count;
}

void LoggedObjectPathResult::deliver(CmpiObjectPath const& path)
{
    _logger.info("deliver(%s)", path.str().c_str());
    _inner.deliver(path);
    ++_count;
}

template <class Value>
void LoggedMethodResult::logAndDeliver(Value const& returnValue)
{
    _logger.info("deliver(%s)", formatForLog(returnValue).c_str());
    _inner.deliver(returnValue);
    ++_count;
}

template <class Value>
void LoggedMethodResult::logAndDeliver(CmpiName const& argument, Value const& value)
{
    _logger.info("deliver(%s=%s%s", argument.c_str(), formatForLog(value).c_str(), closingParenthesis<Value>);
    _inner.deliver(argument, value);
    ++_count;
}

#define ZMV_INSTANTIATE(Type)                                                                                          \
    template void LoggedMethodResult::logAndDeliver(std::remove_cvref_t<Type> const&);                                 \
    template void LoggedMethodResult::logAndDeliver(CmpiName const&, std::remove_cvref_t<Type> const&);
CMPICPP_FOR_EACH_METHOD_VALUE(ZMV_INSTANTIATE)
