#pragma once

#include "game/foundation/commands/Ref.h"

namespace CommandLibrary {

// References to single color channels of a target. `Extensions` must have a function ToColorRef().
template <class Extensions, class Target>
class ColorChannels {
public:
    static Ref<float> ToRedRef(const Target& target) { return PartOf(Extensions::ToColorRef(target), &Color::r); }
    static Ref<float> ToGreenRef(const Target& target) { return PartOf(Extensions::ToColorRef(target), &Color::g); }
    static Ref<float> ToBlueRef(const Target& target) { return PartOf(Extensions::ToColorRef(target), &Color::b); }
    static Ref<float> ToAlphaRef(const Target& target) { return PartOf(Extensions::ToColorRef(target), &Color::a); }
};

}  // namespace CommandLibrary
