#pragma once

#include "engine/scene/SceneObject.h"
#include "game/foundation/commands/Ref.h"

namespace Engine {
class Material;
}

namespace CommandLibrary {

// A handle, pointer or reference to an object of the engine. Tweens accept all of them.
template <class T>
concept ObjectReference = requires(T& object) {
    requires std::derived_from<std::remove_cvref_t<decltype(*Engine::Handle(object))>, Engine::Object>;
};

// The transform of a scene object. For a component, the transform of its scene object.
class TransformTarget {
public:
    template <ObjectReference T>
    TransformTarget(T&& object) : transform(Find(Engine::Handle(object))) {}

    Handle<Engine::Transform> transform;

private:
    static Handle<Engine::Transform> Find(Handle<Engine::SceneObject> sceneObject) {
        return CheckArgumentNonNull(sceneObject, "sceneObject")->GetTransform();
    }
    static Handle<Engine::Transform> Find(Handle<Engine::Component> component) {
        return CheckArgumentNonNull(component, "transform")->GetTransform();
    }
};

// The color of a graphic, or of any other object that has a color. For a scene object, this is the color of its material, not the
// color of its graphic.
class ColorTarget {
public:
    template <ObjectReference T>
    ColorTarget(T&& object) : color(Find(Engine::Handle(object))) {}
    ColorTarget(const std::shared_ptr<Engine::Material>& material);
    ColorTarget(Ref<Color> color) : color(std::move(color)) {}

    Ref<Color> color;

private:
    static Ref<Color> Find(Handle<Engine::SceneObject> sceneObject);
    template <class T>
    static Ref<Color> Find(Handle<T> target) {
        return Ref(CheckArgumentNonNull(target, "target"), &T::GetColor, &T::SetColor);
    }
};

// The opacity of any object that has an alpha or a color.
class AlphaTarget {
public:
    template <ObjectReference T>
    AlphaTarget(T&& object) : alpha(Find(Engine::Handle(object))) {}
    AlphaTarget(const std::shared_ptr<Engine::Material>& material) : AlphaTarget(ColorTarget(material).color) {}
    AlphaTarget(Ref<Color> color) : alpha(PartOf(std::move(color), &Color::a)) {}

    Ref<float> alpha;

private:
    // Some objects have an alpha field, some have functions for it, and all others have a color.
    template <class T>
    static Ref<float> Find(Handle<T> target) {
        if constexpr (requires { &T::alpha; }) {
            return Ref(CheckArgumentNonNull(target, "target"), &T::alpha);
        } else if constexpr (requires { &T::GetAlpha; }) {
            return Ref(CheckArgumentNonNull(target, "target"), &T::GetAlpha, &T::SetAlpha);
        } else {
            return PartOf(ColorTarget(target).color, &Color::a);
        }
    }
};

}  // namespace CommandLibrary
