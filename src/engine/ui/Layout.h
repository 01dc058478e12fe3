#pragma once

#include "engine/scene/Component.h"

namespace Engine {

enum class ChildAlignment {
    UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter, LowerRight
};

// What an object asks of the layout group above it; -1 leaves it to its contents.
class LayoutElement : public Component {
public:
    Vector2 minSize = {-1, -1}, preferredSize = {-1, -1}, flexibleSize = {-1, -1};
    bool ignoresLayout = false;

    void Describe(Fields& fields) override;
};

// Places its active children once a frame, when something changed; Rebuild does so at once.
class LayoutGroup : public Component {
public:
    Vector4 padding = {0, 0, 0, 0};   // left, top, right, bottom
    ChildAlignment alignment = ChildAlignment::UpperLeft;
    bool fitsWidth = false, fitsHeight = false;   // its own rectangle takes the size of its contents

    Vector2 GetPreferredSize() const;
    void Rebuild();                   // with the groups below it first
    void MarkChanged() { isChanged = true; }

    void Describe(Fields& fields) override;
    void OnFieldsChanged() override { MarkChanged(); }

protected:
    friend class LayoutPass;

    void OnCreate() override;
    void OnEnable() override { MarkChanged(); }
    void OnChildrenChanged() override { MarkChanged(); }
    virtual Vector2 Measure() const = 0;   // of the contents, without padding
    virtual void Place(Rect area) = 0;
    std::vector<Transform*> GetPlacedChildren() const;

private:
    bool isChanged = true;
};

class LinearLayout : public LayoutGroup {
public:
    float spacing = 0;
    bool controlsWidth = false, controlsHeight = false;   // gives children their preferred size
    bool expandsWidth = false, expandsHeight = false;     // shares out what is left over

    void Describe(Fields& fields) override;

protected:
    explicit LinearLayout(int axis) : axis(axis) {}
    Vector2 Measure() const override;
    void Place(Rect area) override;

private:
    int axis;
};

class HorizontalLayout : public LinearLayout {
public:
    HorizontalLayout() : LinearLayout(0) {}
};

class VerticalLayout : public LinearLayout {
public:
    VerticalLayout() : LinearLayout(1) {}
};

class GridLayout : public LayoutGroup {
public:
    Vector2 cellSize = {100, 100}, spacing = {0, 0};
    int columns = 0;   // as many as fit if 0

    void Describe(Fields& fields) override;

protected:
    Vector2 Measure() const override;
    void Place(Rect area) override;
};

}  // namespace Engine
