#include "LoggedResults.h"

#include <type_traits>

using namespace CmpiCpp;

namespace {

// How a value is written: "[uint16]5".
template <class Number>
std::string describe(Number value)
{
    std::string const kind = std::is_floating_point_v<Number> ? "real" : std::is_signed_v<Number> ? "sint" : "uint";
    return "[" + kind + std::to_string(8 * sizeof value) + "]" + std::to_string(value);
}
std::string describe(bool value)
{
    return value ? "[bool]1" : "[bool]0";
}
std::string describe(char const* text)
{
    return std::string("[char*]") + (text ? text : "(null)");
}
std::string describe(std::string const& text)
{
    return "[string]" + text;
}
std::string describe(CmpiObjectPath const& path)
{
    return "[obj]" + path.str();
}
std::string describe(CmpiData const& data)
{
    return "[" + CmpiData::typeToString(data.getType()) + (data.isArray() ? " array]" : "]") + data.str();
}

// The lines of these two types have never had their closing parenthesis; whoever reads the log expects them so.
template <class Value>
constexpr char const* closing = std::is_same_v<Value, double> || std::is_same_v<Value, bool> ? "" : ")";

} // namespace

void LoggedInstanceResult::deliver(CmpiInstance const& instance)
{
    _logger.info("deliver(%s)", instance.getPath().str().c_str());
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
void LoggedMethodResult::pass(Value const& returnValue)
{
    _logger.info("deliver(%s)", describe(returnValue).c_str());
    _inner.deliver(returnValue);
    ++_count;
}

template <class Value>
void LoggedMethodResult::pass(CmpiName const& argument, Value const& value)
{
    _logger.info("deliver(%s=%s%s", argument.c_str(), describe(value).c_str(), closing<Value>);
    _inner.deliver(argument, value);
    ++_count;
}

#define ZMV_INSTANTIATE(Type)                                                                                          \
    template void LoggedMethodResult::pass(std::remove_cvref_t<Type> const&);                                          \
    template void LoggedMethodResult::pass(CmpiName const&, std::remove_cvref_t<Type> const&);
CMPICPP_FOR_EACH_METHOD_VALUE(ZMV_INSTANTIATE)
