#pragma once

#include "List.h"

#include <cstring>
#include <memory>
#include <string>

namespace Common {

// A byte string. Copies share their memory until one of them is changed. Searches return an offset, or -1 if there is
// no match.
//
// The string may contain NUL bytes. However, a length or count of -1 means "up to the first NUL byte". The function
// replace() is an exception: there, a count of -1 means "up to the end of the string".
class String {
public:
    String() : String("") {}
    String(char const* text, int length = -1) : _text(std::make_shared<std::string>(copyText(text, length))) {}
    String(char character) : String(&character, 1) {}
    String(char const* base, int offset, int count) : String(base + offset, count) {}
    // There are no move operations, since _text would be null in a moved-from string.
    String(String const&) = default;
    String& operator=(String const&) = default;

    String& assign(char const* text, int length = -1) { return *this = String(text, length); }
    String& assign(char character) { return *this = String(&character, character == '\0' ? 0 : 1); }

    int length() const { return static_cast<int>(_text->size()); }
    bool isEmpty() const { return _text->empty(); }
    char const* c_str() const { return _text->c_str(); }
    char const* at(int index) const { return c_str() + index; }

    void append(String const& other) { replace(length(), 0, other); }
    friend String operator+(String left, String const& right)
    {
        left.append(right);
        return left;
    }

    int find(String const& pattern, int start = 0) const
    {
        return static_cast<int>(_text->find(*pattern._text, start));
    }
    // Finds the last match that begins at or before "start". If "start" is -1, finds the last match in the complete
    // string.
    int rfind(String const& pattern, int start = -1) const;

    void replace(int position, int count, String const& replacement);
    // Replaces every match of the pattern. The inserted text is not searched for further matches.
    void replaceAll(String const& pattern, String const& replacement);
    // Like replaceAll(), but returns a changed copy.
    String replacedAll(String const& pattern, String const& replacement) const;

    String substr(int start, int count = -1) const { return String(at(start), count); }
    String trimLeft() const;
    String trimRight() const;
    String trim() const { return trimLeft().trimRight(); }
    List<String> split(String const& separator) const; // returns n + 1 pieces if there are n separators

    bool operator==(String const& other) const { return *_text == *other._text; }
    bool equals(char const* text) const { return *_text == text; }
    bool operator<(String const& other) const { return std::strcmp(c_str(), other.c_str()) < 0; }

private:
    static std::string copyText(char const* text, int length)
    {
        return length < 0 ? std::string(text) : std::string(text, length);
    }

    std::shared_ptr<std::string const> _text;
};

} // namespace Common
