#pragma once

#include "List.h"

#include <cstring>
#include <memory>
#include <string>

namespace Common {

// A byte string that its copies share until one of them changes. It may hold NUL bytes, but a length or count of -1
// means: up to the first of them. Positions are offsets; a search that finds nothing answers -1.
class String {
public:
    String() : String("") {}
    String(char const* text, int length = -1) : _text(std::make_shared<std::string>(bytes(text, length))) {}
    String(char character) : String(&character, 1) {}
    String(char const* base, int offset, int count) : String(base + offset, count) {}
    // Nothing is moved: that would leave a string without a text.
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
    int rfind(String const& pattern, int start = -1) const; // the last match that begins at or before the start

    void replace(int position, int count, String const& replacement);
    void replaceAll(String const& pattern, String const& replacement); // what is put in is not searched again
    String replacedAll(String const& pattern, String const& replacement) const;

    String substr(int start, int count = -1) const { return String(at(start), count); }
    String trimLeft() const;
    String trimRight() const;
    String trim() const { return trimLeft().trimRight(); }
    List<String> split(String const& separator) const; // one piece more than there are separators

    bool operator==(String const& other) const { return *_text == *other._text; }
    bool equals(char const* text) const { return *_text == text; }
    bool operator<(String const& other) const { return std::strcmp(c_str(), other.c_str()) < 0; }

private:
    static std::string bytes(char const* text, int length)
    {
        return length < 0 ? std::string(text) : std::string(text, length);
    }

    std::shared_ptr<std::string const> _text;
};

} // namespace Common
