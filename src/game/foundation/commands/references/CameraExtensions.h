#pragma once

#include "engine/graphics/Camera.h"
#include "game/foundation/commands/Ref.h"

namespace CommandLibrary {

// References to the values of a camera. The field of view is missing, because all cameras are orthographic.
class CameraExtensions {
    using Camera = Engine::Camera;

public:
    static Ref<float> ToAspectRef(Handle<Camera> camera) {
        return Ref(CheckArgumentNonNull(camera, "camera"), &Camera::GetAspect, &Camera::SetAspect);
    }
    static Ref<float> ToNearClipPlaneRef(Handle<Camera> camera) {
        return Ref(CheckArgumentNonNull(camera, "camera"), &Camera::nearClipPlane);
    }
    static Ref<float> ToFarClipPlaneRef(Handle<Camera> camera) {
        return Ref(CheckArgumentNonNull(camera, "camera"), &Camera::farClipPlane);
    }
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

    // The part of the screen that the camera draws to: ToPixelRectRef() uses pixels, and ToRectRef() fractions of the screen.
    static Ref<Rect> ToPixelRectRef(Handle<Camera> camera) {
        return Ref(CheckArgumentNonNull(camera, "camera"), &Camera::GetPixelRect, &Camera::SetPixelRect);
    }
    static Ref<Rect> ToRectRef(Handle<Camera> camera) {
        return Ref(CheckArgumentNonNull(camera, "camera"), &Camera::rect);
    }

private:
    static Ref<float> ToChannel(Handle<Camera> camera, float Color::*channel) {
        return PartOf(ToBackgroundColorRef(camera), channel);
    }
};

}  // namespace CommandLibrary
