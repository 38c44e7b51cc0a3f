#include "String.h"

#include <algorithm>

namespace Common {

namespace {

char const* const whitespace = " \t\r\n";

} // namespace

int String::rfind(String const& pattern, int start) const
{
    auto const last = std::max<size_t>(_text->size(), 1) - 1;
    return static_cast<int>(_text->rfind(*pattern._text, std::min<size_t>(start, last)));
}

void String::replace(int position, int count, String const& replacement)
{
    auto text = *_text;
    text.replace(position, count, *replacement._text);
    _text = std::make_shared<std::string>(std::move(text));
}

void String::replaceAll(String const& pattern, String const& replacement)
{
    if (pattern.isEmpty())
        return;
    for (int at = find(pattern); at != -1; at = find(pattern, at + replacement.length()))
        replace(at, pattern.length(), replacement);
}

String String::replacedAll(String const& pattern, String const& replacement) const
{
    auto copy = *this;
    copy.replaceAll(pattern, replacement);
    return copy;
}

String String::trimLeft() const
{
    auto const begin = std::min(_text->find_first_not_of(whitespace), _text->size());
    return {c_str() + begin, static_cast<int>(_text->size() - begin)};
}

String String::trimRight() const
{
    return {c_str(), static_cast<int>(_text->find_last_not_of(whitespace) + 1)};
}

List<String> String::split(String const& separator) const
{
    List<String> pieces;
    int position = 0;
    for (int at = 0; !separator.isEmpty() && (at = find(separator, position)) != -1;) {
        pieces.pushBack(substr(position, at - position));
        position = at + separator.length();
    }
    pieces.pushBack(substr(position));
    return pieces;
}

} // namespace Common
