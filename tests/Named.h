#pragma once

#include <ostream>

#include "engine/core/Enum.h"

// An enum value for parameterized tests. GoogleTest prints its name instead of its bytes.
template <class E>
class Named {
public:
    Named(E value) : value(value) {}

    operator E() const { return value; }
    friend void PrintTo(const Named& each, std::ostream* out) { *out << Engine::ToName(each.value); }

private:
    E value;
};
