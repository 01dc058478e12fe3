#include "engine/graphics/Shaders.h"

#include <algorithm>
#include <deque>

#include "engine/graphics/Material.h"

namespace Engine {
namespace {

using Value = Shader::Value;

constexpr Value grey[] = {{"_EffectAmount", {1, 0, 0, 0}}};

constexpr Value mist[] = {{"_MistColor", {0.75f, 0.7f, 0.92f, 1}},
                          {"_Amount", {0.6f, 0, 0, 0}}};   // how much of the picture the mist hides

constexpr Value brightness[] = {{"_Brightness_Fade_1", {0, 0, 0, 0}}};

constexpr Value dissolve[] = {{"_Progress", {0, 0, 0, 0}},   // 0: invisible; 1: completely visible
                              {"_EdgeColor", {1, 0.85f, 0.45f, 1}},
                              {"_Rise", {0, 0, 0, 0}}};   // 0: appears everywhere at the same time; 1: appears from bottom to top

constexpr Value shine[] = {{"_Position", {1.5f, 0, 0, 0}},   // position of the light: moves from 1.5 to -1.5
                           {"_ShineColor", {1, 1, 0.9f, 0.8f}},
                           {"_Width", {0.18f, 0, 0, 0}}};

constexpr Value outline[] = {{"_OutlineColor", {1, 1, 1, 1}},
                             {"_OutlineWidth", {0.03f, 0, 0, 0}}};   // relative to the picture's size

constexpr Value rimGlow[] = {{"_ShadowLight_Size_1", {1, 0, 0, 0}},
                             {"_ShadowLight_Precision_1", {12, 0, 0, 0}},
                             {"_ShadowLight_Intensity_1", {1, 0, 0, 0}},
                             {"_ShadowLight_Color_1", {1, 0.9f, 0.5f, 1}},
                             {"_ShadowLight_NoSprite_1", {0, 0, 0, 0}}};

constexpr Value bar[] = {{"_Alpha", {0, 0, 0, 0}},         // 0: opaque; 1: invisible
                         {"_Value1", {0.5f, 0, 0, 0}},     // how full the bar is
                         {"_Value2", {0.025f, 0, 0, 0}},   // how soft the end of the filled part is
                         {"_Value3", {0.5f, 0, 0, 0}},     // how dark the empty part is
                         {"_Value4", {1, 0, 0, 0}},        // brightness of the filled part
                         {"_Value5", {0, 0, 0, 0}}};       // how much the end of the filled part glows

constexpr Value scroll[] = {{"_ScrollSpeed", {0, 0, 0, 0}},   // picture sizes per second, to the left and down
                            {"_MainTex_ST", {1, 1, 0, 0}},    // number of repetitions on each axis, then the offset
                            {"_AtlasRect", {0, 0, 0, 0}}};    // area of the texture to show; 0 for the sprite's own area

constexpr Shader shaders[] = {
    {"Sprite", {}, "color = texture2D(picture, uv) * tint;"},

    {"Grey", grey, R"(
        color = texture2D(picture, uv) * tint;
        color.rgb = mix(color.rgb, vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114))), _EffectAmount.x);)"},

    {"Mist", mist, R"(
        color = texture2D(picture, uv) * tint;
        vec3 grey = vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114)));
        color.rgb = mix(mix(color.rgb, grey, _Amount.x), _MistColor.rgb * color.a, _Amount.x);)"},

    {"Brightness", brightness, R"(
        color = texture2D(picture, uv) * tint;
        color.rgb = mix(color.rgb, vec3(color.a), _Brightness_Fade_1.x);)"},

    // The picture consists of random grains that appear one after another. New grains glow.
    {"Dissolve", dissolve, R"(
        float grain = 0.7 * Noise(share * 14.0) + 0.3 * Noise(share * 37.0);
        grain = mix(grain, share.y, _Rise.x);
        float presence = _Progress.x * 1.2 - grain * 1.0;
        color = texture2D(picture, uv) * tint * smoothstep(0.0, 0.03, presence);
        color.rgb += _EdgeColor.rgb * color.a * (1.0 - smoothstep(0.03, 0.16, presence)) * step(_Progress.x, 0.999);)"},

    {"Shine", shine, R"(
        color = texture2D(picture, uv) * tint;
        float away = abs(share.x + (share.y - 0.5) * 0.4 - 0.5 - _Position.x * 0.75);
        color.rgb += _ShineColor.rgb * (_ShineColor.a * color.a * (1.0 - smoothstep(0.0, _Width.x, away)));)"},

    {"Outline", outline, R"(
        color = texture2D(picture, uv) * tint;
        float around = 0.0;
        for (int i = 0; i < 12; ++i) {
            float angle = float(i) * 0.5235988;
            around = max(around, ReadNeighbour(share + vec2(cos(angle), sin(angle)) * _OutlineWidth.x).a);
        }
        color += vec4(_OutlineColor.rgb, 1.0) * (_OutlineColor.a * tint.a * around * (1.0 - color.a));)",
     true},

    {"RimGlow", rimGlow, R"(
        color = texture2D(picture, uv) * tint;
        float around = 0.0;
        for (int i = 0; i < 16; ++i) {
            float angle = float(i) * 0.3926991;
            vec2 reach = vec2(cos(angle), sin(angle)) * _ShadowLight_Size_1.x * 0.05;
            around += ReadNeighbour(share + reach).a + ReadNeighbour(share + reach * 0.5).a;
        }
        float glow = clamp(around / 16.0 * _ShadowLight_Intensity_1.x, 0.0, 1.0) * _ShadowLight_Color_1.a * tint.a;
        color = color * (1.0 - _ShadowLight_NoSprite_1.x);
        color += vec4(_ShadowLight_Color_1.rgb, 1.0) * (glow * (1.0 - color.a));)",
     true},

    {"Bar", bar, R"(
        color = texture2D(picture, uv) * tint;
        float soft = _Value2.x * 0.5, at = share.x + _Value2.x * (0.5 - _Value1.x);
        float full = 1.0 - smoothstep(_Value1.x - soft, _Value1.x + soft, at);
        float end = (1.0 - smoothstep(0.0, 0.08, abs(share.x - _Value1.x))) * full;
        color.rgb = mix(color.rgb * (1.0 - _Value3.x), color.rgb * _Value4.x + color.a * end * _Value5.x, full);
        color *= 1.0 - _Alpha.x;)"},

    // Shows the picture in the middle, with a third of the width and half of the height, and its mirror images around it. Blurs them
    // by averaging eight points of a small mipmap.
    {"OutOfFocus", {}, R"(
        vec2 mirrored = 1.0 - abs(1.0 - abs(share * vec2(3.0, 2.0) - vec2(1.0, 0.5)));
        color = vec4(0.0);
        for (int i = 0; i < 8; ++i) {
            float angle = float(i) * 0.7853982;
            vec2 at = clamp(mirrored + vec2(cos(angle), sin(angle)) * 0.015, 0.0, 1.0);
            color += texture2D(picture, area.xy + at * area.zw, 5.0) * tint / 8.0;
        })",
     true},

    // Never uses mipmaps, because they would be blurred where the picture repeats.
    {"Scroll", scroll, R"(
        vec4 place = _AtlasRect.z > 0.0 ? _AtlasRect : area;
        vec2 moved = fract(share * _MainTex_ST.xy + _MainTex_ST.zw + vec2(_ScrollSpeed.x, _ScrollSpeed.y) * time);
        color = texture2D(picture, place.xy + moved * place.zw, -8.0) * tint;)",
     true},
};

// The beginning of all fragment shaders. It declares the data that Gpu::Use() and the vertex shader pass on, and functions that
// several shaders use.
constexpr std::string_view commonCode = R"(
        #ifdef GL_FRAGMENT_PRECISION_HIGH
        precision highp float;
        #else
        precision mediump float;
        #endif
        varying vec2 uv, share, maskUv;
        varying vec4 tint;
        uniform sampler2D picture, mask;
        uniform vec4 area;
        uniform float time;
        // Returns the colour at another place of the same picture, from 0 to 1. Outside of the picture, it is transparent.
        vec4 ReadNeighbour(vec2 at) {
            vec2 inside = step(vec2(0.0), at) * step(at, vec2(1.0));
            return texture2D(picture, area.xy + clamp(at, 0.0, 1.0) * area.zw) * inside.x * inside.y;
        }
        // The factors are small because some GPUs calculate with 16 bits, and larger products would have no fraction there.
        float Random(vec2 at) { return fract(sin(dot(at, vec2(8.37, 4.77))) * 85.8); }
        float Noise(vec2 at) {
            vec2 cell = floor(at), within = smoothstep(0.0, 1.0, at - cell);
            return mix(mix(Random(cell), Random(cell + vec2(1.0, 0.0)), within.x),
                       mix(Random(cell + vec2(0.0, 1.0)), Random(cell + vec2(1.0, 1.0)), within.x), within.y);
        }
    )";

}  // namespace

std::vector<std::string_view> Shader::GetNames() {
    std::vector<std::string_view> names;
    for (const Shader& shader : shaders) names.push_back(shader.name);
    return names;
}

const Shader& Shader::Find(std::string_view name) {
    const auto found = std::ranges::find(shaders, name, &Shader::name);
    return found == std::end(shaders) ? shaders[0] : *found;
}

// A vertex shader runs on the graphics card for each corner of a picture. All shaders have this one, which only passes on the data
// of the corner. `uv` is its position in the texture, which has many pictures. `share` is its position in the picture itself, from
// 0 to 1. `maskUv` is its position in the texture of a mask. `tint` is the colour by which the picture is multiplied.
std::string_view Shader::GetVertexCode() {
    return R"(
        attribute vec3 aPosition;
        attribute vec2 aUv, aShare, aMaskUv;
        attribute vec4 aColor;
        varying vec2 uv, share, maskUv;
        varying vec4 tint;
        void main() {
            gl_Position = vec4(aPosition, 1.0);
            uv = aUv;
            share = aShare;
            maskUv = aMaskUv;
            tint = aColor;
        })";
}

// A fragment shader runs on the graphics card, and calculates the colour of each pixel of a picture. Returns its complete code:
// first what all shaders have in common, then the values that a material can set, and then this shader's own `code`, which sets
// `color`. If `isMasked` is set, the picture is only visible where the picture of a mask is opaque.
std::string Shader::GetFragmentCode(bool isMasked) const {
    std::string text(commonCode);
    for (const Value& value : values) text += "uniform vec4 " + std::string(value.name) + ";\n";
    text += "void main() {\nvec4 color;\n" + std::string(code) + "\n";
    if (isMasked) text += "color *= texture2D(mask, maskUv).a;\n";
    return text + "gl_FragColor = color;\n}\n";
}

bool IsBoundToSprite(const Material& material) { return Shader::Find(material.GetShader()).isBoundToSprite; }

static std::deque<std::string> propertyNames;

// Returns the number of a shader's value, such as "_Width". Each new name gets the next number.
int GetShaderPropertyId(std::string_view name) {
    const auto found = std::ranges::find(propertyNames, name);
    const auto id = static_cast<int>(found - propertyNames.begin());
    if (found == propertyNames.end()) propertyNames.emplace_back(name);
    return id;
}

std::string_view GetShaderPropertyName(int id) {
    return id >= 0 && id < std::ssize(propertyNames) ? std::string_view(propertyNames[id]) : "";
}

}  // namespace Engine
