#include "text.h"

#include "cmpiNames.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <utility>

namespace cimom {

using Json = nlohmann::ordered_json;

namespace {

// Replaces "%", white space, control characters and the additional characters by "%" and their hexadecimal code.
std::string escape(std::string const& text, std::string_view additionalCharacters = {})
{
    std::string result;
    for (auto const character : text) {
        auto const code = static_cast<unsigned char>(character);
        if (code > ' ' && code != 0x7F && character != '%' &&
            additionalCharacters.find(character) == additionalCharacters.npos) {
            result += character;
        } else {
            char hex[4];
            std::snprintf(hex, sizeof hex, "%%%02X", code);
            result += hex;
        }
    }
    return result;
}

std::string unescape(std::string const& text)
{
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        unsigned code = 0;
        auto const* digits = text.data() + i + 1;
        if (text[i] == '%' && i + 2 < text.size() && std::from_chars(digits, digits + 2, code, 16).ptr == digits + 2) {
            result += static_cast<char>(code);
            i += 2;
        } else {
            result += text[i];
        }
    }
    return result;
}

std::string quote(std::string const& text)
{
    std::string result = "\"";
    for (auto const character : text) {
        switch (character) {
        case '\n': result += "\\n"; break;
        case '\r': result += "\\r"; break;
        case '\t': result += "\\t"; break;
        case '"':
        case '\\': result += '\\'; [[fallthrough]];
        default: result += character;
        }
    }
    return result + '"';
}

// Removes the quotes around the text, if there are any, and the backslashes that quote() has added.
std::string unquote(std::string const& text)
{
    std::string result;
    for (size_t i = text.starts_with('"'); i < text.size(); ++i) {
        if (text[i] == '"')
            break;
        if (text[i] == '\\' && i + 1 < text.size())
            ++i;
        result += text[i];
    }
    return result;
}

template <auto member, CMPIType code>
Value parseNumber(Json const& json)
{
    CMPIValue value = {};
    using Number = std::remove_reference_t<decltype(value.*member)>;
    if constexpr (std::is_integral_v<Number>) {
        bool const fits = json.is_number_unsigned()
                              ? std::in_range<Number>(json.get<uint64_t>())
                              : json.is_number_integer() && std::in_range<Number>(json.get<int64_t>());
        if (!fits)
            throw std::out_of_range(json.dump());
    }
    value.*member = json.get<Number>();
    return {code, &value};
}

template <auto member>
std::string formatNumber(Value const& value)
{
    char text[32];
    return {text, std::to_chars(std::begin(text), std::end(text), value.data().value.*member).ptr};
}

Value parseBoolean(Json const& json)
{
    CMPIValue value = {};
    value.boolean = json.get<bool>();
    return {CMPI_boolean, &value};
}

struct Type {
    std::string_view name;
    CMPIType code;
    Value (*parse)(Json const&); // throws an exception of any type if the JSON value doesn't fit
    std::string (*format)(Value const&);
};

template <auto member, CMPIType code>
constexpr Type makeNumberType(std::string_view name)
{
    return {name, code, parseNumber<member, code>, formatNumber<member>};
}

constexpr Type types[] = {
    {"boolean", CMPI_boolean, parseBoolean,
     [](auto& value) -> std::string { return value.data().value.boolean ? "true" : "false"; }},
    makeNumberType<&CMPIValue::char16, CMPI_char16>("char16"),
    makeNumberType<&CMPIValue::uint8, CMPI_uint8>("uint8"),
    makeNumberType<&CMPIValue::uint16, CMPI_uint16>("uint16"),
    makeNumberType<&CMPIValue::uint32, CMPI_uint32>("uint32"),
    makeNumberType<&CMPIValue::uint64, CMPI_uint64>("uint64"),
    makeNumberType<&CMPIValue::sint8, CMPI_sint8>("sint8"),
    makeNumberType<&CMPIValue::sint16, CMPI_sint16>("sint16"),
    makeNumberType<&CMPIValue::sint32, CMPI_sint32>("sint32"),
    makeNumberType<&CMPIValue::sint64, CMPI_sint64>("sint64"),
    makeNumberType<&CMPIValue::real32, CMPI_real32>("real32"),
    makeNumberType<&CMPIValue::real64, CMPI_real64>("real64"),
    {"string", CMPI_string, [](auto& json) { return Value(json.template get<std::string>()); },
     [](auto& value) { return quote(value.template as<String>()->text); }},
    {"datetime", CMPI_dateTime, [](auto& json) { return Value(DateTime(json.template get<std::string>())); },
     [](auto& value) { return quote(value.template as<DateTime>()->text.text); }},
    {"reference", CMPI_ref, [](auto& json) { return Value(toPath(json.template get<std::string>())); },
     [](auto& value) { return quote(toText(*value.template as<ObjectPath>())); }},
    {"instance", CMPI_instance, [](auto&) -> Value { throw std::invalid_argument("instance"); },
     [](auto& value) { return quote(toMof(*value.template as<Instance>())); }},
};

// Parses an object path from left to right. Each function removes the text that it has parsed from _rest.
class PathParser {
public:
    explicit PathParser(std::string const& text) : _text(text), _rest(text) {}

    ObjectPath parse()
    {
        ObjectPath path;
        if (skipIfPresent("//"))
            path.host.text = unescape(readUntil('/'));
        if (_rest.substr(0, _rest.find('=')).find(':') != _rest.npos)
            path.nameSpace.text = unescape(readUntil(':'));
        path.className.text = readName("class");
        for (auto const* separator = "."; !_rest.empty(); separator = ",") {
            skipRequired(separator);
            auto const key = readName("key");
            skipRequired("=");
            path.keys.set(key, skipIfPresent("\"") ? readQuotedValue() : readUnquotedValue(key));
        }
        return path;
    }

private:
    [[noreturn]] void fail(std::string const& reason) const
    {
        throw std::invalid_argument("malformed path " + _text + ": " + reason);
    }

    bool skipIfPresent(std::string_view part)
    {
        bool const found = _rest.starts_with(part);
        _rest.remove_prefix(found ? part.size() : 0);
        return found;
    }

    void skipRequired(std::string const& part)
    {
        if (!skipIfPresent(part))
            fail("'" + part + "' expected " + (_rest.empty() ? "at the end" : "before " + std::string(_rest)));
    }

    // Returns the text before the next `end` character. Removes this text and the character from _rest.
    std::string readUntil(char end)
    {
        auto const size = std::min(_rest.find(end), _rest.size());
        std::string part(_rest.substr(0, size));
        _rest.remove_prefix(size);
        skipRequired({end});
        return part;
    }

    // Reads a name. `kind` is the kind of element that has this name, for example "class". It is only used in the error
    // message.
    std::string readName(std::string const& kind)
    {
        auto const* const end =
            std::ranges::find_if_not(_rest, [](unsigned char c) { return std::isalnum(c) || c == '_'; });
        std::string result(_rest.begin(), end);
        if (result.empty())
            fail("name of a " + kind + " expected");
        _rest.remove_prefix(result.size());
        return result;
    }

    // Reads the rest of a quoted value, after its opening quote. Returns a reference if the text is the path of an
    // instance with its namespace, otherwise a string.
    Value readQuotedValue()
    {
        std::string result;
        for (; !_rest.empty() && _rest[0] != '"'; _rest.remove_prefix(1)) {
            if (_rest[0] == '\\' && _rest.size() > 1)
                _rest.remove_prefix(1);
            result += _rest[0];
        }
        skipRequired("\"");
        result = unescape(result);
        try {
            auto const reference = toPath(result);
            if (!reference.nameSpace.text.empty() && reference.keys.size() > 0)
                return reference;
        } catch (std::invalid_argument const&) { // The text is no path.
        }
        return result;
    }

    // Reads a Boolean or an integer. The key is only used in the error message.
    Value readUnquotedValue(std::string const& key)
    {
        auto const size = std::min(_rest.find(','), _rest.size());
        auto const value = Json::parse(_rest.substr(0, size), nullptr, false);
        _rest.remove_prefix(size);
        if (value.is_boolean())
            return toValue("boolean", value);
        if (value.is_number_integer())
            return toValue(value.is_number_unsigned() ? "uint64" : "sint64", value);
        fail("the value of " + key + " is not quoted (on a command line, put the path in single quotes)");
    }

    std::string const& _text;
    std::string_view _rest;
};

} // namespace

std::string toText(ObjectPath const& path)
{
    auto text = path.host.text.empty() ? "" : "//" + escape(path.host.text, "/") + "/";
    if (!path.nameSpace.text.empty())
        text += escape(path.nameSpace.text, ":") + ":";
    text += escape(path.className.text, ".");
    for (auto separator = '.'; auto const& [name, value] : path.keys) {
        text += separator + escape(name.text, "=") + '=';
        if (auto const* string = value.as<String>())
            text += quote(escape(string->text));
        else if (auto const* reference = value.as<ObjectPath>())
            text += quote(escape(toText(*reference)));
        else
            text += toMof(value);
        separator = ',';
    }
    return text;
}

ObjectPath toPath(std::string const& text)
{
    auto const quote = text.find('"');
    bool const isPropertyValue = quote != text.npos && (quote == 0 || text[quote - 1] == '\\');
    return PathParser(isPropertyValue ? unquote(text) : text).parse();
}

std::string toText(CimError const& error)
{
    auto const* const name = getReturnCodeName(error.code());
    auto const text = "error " + std::to_string(error.code()) + " " + (name ? name : "ERROR");
    return *error.what() ? text + ": " + error.what() : text;
}

std::string toMof(Value const& value)
{
    if (value.isNull())
        return "NULL";
    if (auto const* array = value.as<Array>()) {
        std::string text;
        for (auto const& element : array->values)
            text += (text.empty() ? "" : ", ") + toMof(element);
        return "{" + text + "}";
    }
    auto const* type = std::ranges::find(types, value.data().type, &Type::code);
    return type == std::end(types) ? "NULL" : type->format(value);
}

std::string toMof(Instance const& instance)
{
    auto text = "instance of " + instance.path.className.text + " {\n";
    for (auto const& [name, value] : instance.properties)
        text += "    " + name.text + " = " + toMof(value) + ";\n";
    return text + "};\n";
}

Value toValue(std::string const& type, Json const& json)
{
    bool const isArray = type.ends_with("[]");
    auto const name = isArray ? type.substr(0, type.size() - 2) : type;
    auto const* found = std::ranges::find(types, name, &Type::name);
    if (found == std::end(types))
        throw std::invalid_argument("unknown type " + type);
    try {
        if (json.is_null())
            return {isArray ? CMPIType(found->code | CMPI_ARRAY) : found->code, nullptr};
        if (!isArray)
            return found->parse(json);
        Array array(found->code, json.size());
        for (size_t i = 0; i < json.size(); ++i)
            array.values[i] = toValue(name, json.at(i));
        return array;
    } catch (std::exception const&) {
        throw std::invalid_argument(json.dump() + " is not a valid " + type);
    }
}

} // namespace cimom
