#pragma once

#include "engine/scene/SceneObject.h"
#include "game/foundation/commands/Ref.h"

namespace Engine {
class Material;
}

namespace CommandLibrary {

// A handle of an object, a pointer or a reference to it. Tweens take any of them, and find in it what they change.
template <class T>
concept ObjectReference = requires(T& object) {
    requires std::derived_from<std::remove_cvref_t<decltype(*Engine::Handle(object))>, Engine::Object>;
};

// The place of a scene object, or of that to which a component belongs.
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

// The colour of a graphic, or of anything else that has one. A scene object's is that of its graphic's own material,
// which multiplies with the graphic's.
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

// The opacity of whatever has an alpha or a colour.
class AlphaTarget {
public:
    template <ObjectReference T>
    AlphaTarget(T&& object) : alpha(Find(Engine::Handle(object))) {}
    AlphaTarget(const std::shared_ptr<Engine::Material>& material) : AlphaTarget(ColorTarget(material).color) {}
    AlphaTarget(Ref<Color> color) : alpha(PartOf(std::move(color), &Color::a)) {}

    Ref<float> alpha;

private:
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
