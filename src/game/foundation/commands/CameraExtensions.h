#pragma once

#include "engine/graphics/Camera.h"
#include "game/foundation/commands/Ref.h"

namespace CommandLibrary {

class CameraExtensions {
    using Camera = Engine::Camera;

public:
    static Ref<float> ToOrthographicSize(Handle<Camera> camera) {
        return Ref(CheckArgumentNonNull(camera, "camera"), &Camera::orthographicSize);
    }
    static Ref<Color> ToBackgroundColorRef(Handle<Camera> camera) {
        return Ref(CheckArgumentNonNull(camera, "camera"), &Camera::background);
    }
    static Ref<float> ToBackgroundRedRef(Handle<Camera> camera) { return ToChannel(camera, &Color::r); }
    static Ref<float> ToBackgroundGreenRef(Handle<Camera> camera) { return ToChannel(camera, &Color::g); }
    static Ref<float> ToBackgroundBlueRef(Handle<Camera> camera) { return ToChannel(camera, &Color::b); }
    static Ref<float> ToBackgroundAlphaRef(Handle<Camera> camera) { return ToChannel(camera, &Color::a); }

private:
    static Ref<float> ToChannel(Handle<Camera> camera, float Color::*channel) {
        return PartOf(ToBackgroundColorRef(camera), channel);
    }
};

}  // namespace CommandLibrary
