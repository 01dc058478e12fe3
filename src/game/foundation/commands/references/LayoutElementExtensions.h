#pragma once

#include "engine/ui/Layout.h"
#include "game/foundation/commands/Ref.h"

namespace CommandLibrary {

class LayoutElementExtensions {
    using LayoutElement = Engine::LayoutElement;

public:
    static Ref<float> ToMinWidthRef(Handle<LayoutElement> element) {
        return ToRef(element, &LayoutElement::minSize, 0);
    }
    static Ref<float> ToMinHeightRef(Handle<LayoutElement> element) {
        return ToRef(element, &LayoutElement::minSize, 1);
    }
    static Ref<float> ToPreferredWidthRef(Handle<LayoutElement> element) {
        return ToRef(element, &LayoutElement::preferredSize, 0);
    }
    static Ref<float> ToPreferredHeightRef(Handle<LayoutElement> element) {
        return ToRef(element, &LayoutElement::preferredSize, 1);
    }
    static Ref<float> ToFlexibleWidthRef(Handle<LayoutElement> element) {
        return ToRef(element, &LayoutElement::flexibleSize, 0);
    }
    static Ref<float> ToFlexibleHeightRef(Handle<LayoutElement> element) {
        return ToRef(element, &LayoutElement::flexibleSize, 1);
    }

private:
    // Refers to a width (axis 0) or a height (axis 1).
    static Ref<float> ToRef(Handle<LayoutElement> element, Vector2 LayoutElement::*size, int axis) {
        CheckArgumentNonNull(element, "layoutElement");
        return {[=] { return ((*element).*size)[axis]; },
                [=](float value) {
                    ((*element).*size)[axis] = value;
                    element->OnFieldsChanged();   // updates the layout
                }};
    }
};

}  // namespace CommandLibrary
