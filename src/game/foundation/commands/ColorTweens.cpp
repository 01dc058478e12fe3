#include "engine/graphics/Graphic.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/commands/references/MaterialExtensions.h"

namespace CommandLibrary {
namespace {

Vector4 ToVector(Color color) { return {color.r, color.g, color.b, color.a}; }
Vector4 ToVector(ByteColor color) { return {color.r, color.g, color.b, color.a}; }

Ref<Vector4> ToVectorRef(Ref<Color> color) {
    return {[color] { return ToVector(color.GetValue()); },
            [color](Vector4 value) { color.SetValue({value.x, value.y, value.z, value.w}); }};
}

std::uint8_t ToByte(double value) { return static_cast<std::uint8_t>(static_cast<std::int64_t>(value)); }

// Refers to a color as a vector, because tweens can calculate with vectors.
Ref<Vector4> ToVectorRef(Ref<ByteColor> color) {
    return {[color] { return ToVector(color.GetValue()); },
            [color](Vector4 value) {
                color.SetValue({ToByte(value.x), ToByte(value.y), ToByte(value.z), ToByte(value.w)});
            }};
}

// Refers to the opacity of a color, from 0 to 1.
Ref<double> ToAlphaRef(Ref<ByteColor> color) {
    return {[color] { return color.GetValue().a / 255.0; },
            [color](double alpha) {
                ByteColor changed = color.GetValue();
                changed.a = ToByte(alpha * 255);
                color.SetValue(changed);
            }};
}

// Some eases overshoot: they go beyond the end value and come back. Prevents that, because a color has no values beyond its
// maximum.
CommandEase Clamp(CommandEase ease) {
    if (!ease) return ease;
    return [ease = std::move(ease)](double t) { return std::clamp(ease(t), 0.0, 1.0); };
}

}  // namespace

CommandDelegate Commands::TintTo(ColorTarget target, Color endColor, double duration, CommandEase ease) {
    return ChangeTo(ToVectorRef(target.color), ToVector(endColor), duration, Clamp(std::move(ease)));
}
CommandDelegate Commands::TintBy(ColorTarget target, Color offset, double duration, CommandEase ease) {
    return ChangeBy(ToVectorRef(target.color), ToVector(offset), duration, std::move(ease));
}
CommandDelegate Commands::TintFrom(ColorTarget target, Color startColor, double duration, CommandEase ease) {
    return ChangeFrom(ToVectorRef(target.color), ToVector(startColor), duration, Clamp(std::move(ease)));
}

CommandDelegate Commands::AlphaTo(AlphaTarget target, float endAlpha, double duration, CommandEase ease) {
    return ChangeTo(target.alpha, endAlpha, duration, std::move(ease));
}
CommandDelegate Commands::AlphaBy(AlphaTarget target, float offset, double duration, CommandEase ease) {
    return ChangeBy(target.alpha, offset, duration, std::move(ease));
}
CommandDelegate Commands::AlphaFrom(AlphaTarget target, float startAlpha, double duration, CommandEase ease) {
    return ChangeFrom(target.alpha, startAlpha, duration, std::move(ease));
}

CommandDelegate Commands::AlphaTo(Handle<Engine::Graphic> renderer, float endAlpha, double duration, CommandEase ease,
                                  const std::string& propertyName) {
    renderer->GetOwnMaterial();   // replaces a material that other graphics share, so that they don't change, too
    return ChangeTo(AlphaRef(renderer->GetMaterial(), propertyName), endAlpha, duration, std::move(ease));
}
Ref<float> Commands::AlphaRef(const std::shared_ptr<Engine::Material>& material, const std::string& propertyName) {
    return PartOf(MaterialExtensions::ToColourPropertyRef(material, propertyName), &Color::a);
}

CommandDelegate Commands::TintTo(Ref<ByteColor> color, ByteColor endColor, double duration, CommandEase ease) {
    return ChangeTo(ToVectorRef(color), ToVector(endColor), duration, Clamp(std::move(ease)));
}
CommandDelegate Commands::TintBy(Ref<ByteColor> color, ByteColor offset, double duration, CommandEase ease) {
    return ChangeBy(ToVectorRef(color), ToVector(offset), duration, std::move(ease));
}
CommandDelegate Commands::TintFrom(Ref<ByteColor> color, ByteColor startColor, double duration, CommandEase ease) {
    return ChangeFrom(ToVectorRef(color), ToVector(startColor), duration, Clamp(std::move(ease)));
}
CommandDelegate Commands::AlphaTo(Ref<ByteColor> color, std::uint8_t endAlpha, double duration, CommandEase ease) {
    return ChangeTo(ToAlphaRef(color), endAlpha / 255.0, duration, std::move(ease));
}
CommandDelegate Commands::AlphaBy(Ref<ByteColor> color, std::uint8_t offset, double duration, CommandEase ease) {
    return ChangeBy(ToAlphaRef(color), offset / 255.0, duration, std::move(ease));
}
CommandDelegate Commands::AlphaFrom(Ref<ByteColor> color, float startAlpha, double duration, CommandEase ease) {
    return ChangeFrom(ToAlphaRef(color), startAlpha, duration, std::move(ease));
}

}  // namespace CommandLibrary
