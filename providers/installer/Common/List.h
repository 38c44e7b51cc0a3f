#pragma once

#include <list>
#include <memory>

namespace Common {

// A std::list in which some functions have different names, such as pushBack() for push_back().
template <class Element>
class List : private std::list<Element> {
    using Standard = std::list<Element>;

public:
    using typename Standard::const_iterator;
    using typename Standard::iterator;
    using typename Standard::value_type;

    using Standard::begin;
    using Standard::clear;
    using Standard::end;
    using Standard::erase;
    using Standard::insert;
    using Standard::size;

    void pushBack(Element const& element) { Standard::push_back(element); }
    void popBack() { Standard::pop_back(); }
    void popFront() { Standard::pop_front(); }
};

template <class Object>
using CountedPtr = std::shared_ptr<Object>;

} // namespace Common
