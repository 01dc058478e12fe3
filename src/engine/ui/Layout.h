#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Measured.h"

namespace Engine {

enum class ChildAlignment {
    UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter, LowerRight
};

// Settings for a child of a layout group. If a preferred size is -1, it depends on the child's contents. For the other
// sizes, -1 means the same as 0.
class LayoutElement : public Component {
public:
    Vector2 minSize = {-1, -1}, preferredSize = {-1, -1}, flexibleSize = {-1, -1};
    bool ignoresLayout = false;

    void Describe(Fields& fields) override;
    void OnFieldsChanged() override;
};

// Arranges its active children. This happens before a frame is drawn if the children, their order or their sizes have
// changed. Call Rebuild() to update the layout at once. After changing a field of this class from code, call
// MarkChanged().
class LayoutGroup : public Component, public IMeasured {
public:
    Vector4 padding = {0, 0, 0, 0};   // left, top, right, bottom
    ChildAlignment alignment = ChildAlignment::UpperLeft;
    bool fitsWidth = false, fitsHeight = false;   // adapts the group's own size to its contents

    Vector2 GetPreferredSize() const { return {GetContentSize(0), GetContentSize(1)}; }
    float GetContentSize(int axis) const override;
    bool AdaptsToContents(int axis) const { return axis == 0 ? fitsWidth : fitsHeight; }
    void Rebuild();                   // updates this group and all groups below it
    void Refresh();                   // calls Rebuild() if something has changed
    void MarkChanged() { isChanged = true; }

    void Describe(Fields& fields) override;
    void OnFieldsChanged() override { MarkChanged(); }

protected:
    friend class LayoutPass;

    void OnEnable() override;
    void OnDisable() override;

    // Axis 0 is the width, starting at the left. Axis 1 is the height, starting at the top. All widths are measured and
    // set before any height, because the height of a text depends on its width.
    virtual float Measure(int axis) const = 0;   // size of the contents, without padding
    virtual void Place(int axis, float start, float size) = 0;
    std::vector<Transform*> GetPlacedChildren() const;
    float GetAlignment(int axis) const;          // 0: left or top; 0.5: centre; 1: right or bottom

private:
    void Arrange(int axis);
    std::size_t GetFingerprint() const;
    bool HasChanged() const { return isChanged || GetFingerprint() != fingerprint; }

    bool isChanged = true;
    std::size_t fingerprint = 0;   // hash of the children and their sizes when they were arranged
};

class LinearLayout : public LayoutGroup {
public:
    float spacing = 0;
    bool controlsWidth = false, controlsHeight = false;   // sets the children's sizes to their preferred sizes
    bool expandsWidth = false, expandsHeight = false;     // distributes additional space among the children

    void Describe(Fields& fields) override;

protected:
    explicit LinearLayout(int axis) : along(axis) {}
    float Measure(int axis) const override;
    void Place(int axis, float start, float size) override;

private:
    bool ResizesChildren(int axis) const { return axis == 0 ? controlsWidth : controlsHeight; }
    bool Expands(int axis) const { return axis == 0 ? expandsWidth : expandsHeight; }
    void PlaceAlong(float start, float size);
    void PlaceAcross(float start, float size);

    int along;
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
    int columns = 0;   // 0 for as many as fit

    void Describe(Fields& fields) override;

protected:
    float Measure(int axis) const override;
    void Place(int axis, float start, float size) override;

private:
    int CountColumns(int cells) const;
};

}  // namespace Engine
