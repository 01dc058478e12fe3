#pragma once

#include "game/foundation/commands/Ref.h"

namespace CommandLibrary {

// References to the single channels of what Extensions::ToColorRef names.
template <class Extensions, class Target>
class ColorChannels {
public:
    static Ref<float> ToRedRef(const Target& target) { return PartOf(Extensions::ToColorRef(target), &Color::r); }
    static Ref<float> ToGreenRef(const Target& target) { return PartOf(Extensions::ToColorRef(target), &Color::g); }
    static Ref<float> ToBlueRef(const Target& target) { return PartOf(Extensions::ToColorRef(target), &Color::b); }
    static Ref<float> ToAlphaRef(const Target& target) { return PartOf(Extensions::ToColorRef(target), &Color::a); }
};

}  // namespace CommandLibrary
