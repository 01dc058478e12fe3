#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Measured.h"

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
    void OnFieldsChanged() override;
};

// Places its active children before the frame is drawn, when their number, order or sizes changed; Rebuild does so at
// once. Whoever changes a field from code calls MarkChanged.
class LayoutGroup : public Component, public IMeasured {
public:
    Vector4 padding = {0, 0, 0, 0};   // left, top, right, bottom
    ChildAlignment alignment = ChildAlignment::UpperLeft;
    bool fitsWidth = false, fitsHeight = false;   // its own rectangle takes the size of its contents

    Vector2 GetPreferredSize() const { return {GetContentSize(0), GetContentSize(1)}; }
    float GetContentSize(int axis) const override;
    bool Fits(int axis) const { return axis == 0 ? fitsWidth : fitsHeight; }
    void Rebuild();                   // with the groups below it
    void Refresh();                   // likewise, if something changed
    void MarkChanged() { isChanged = true; }

    void Describe(Fields& fields) override;
    void OnFieldsChanged() override { MarkChanged(); }

protected:
    friend class LayoutPass;

    void OnEnable() override;
    void OnDisable() override;

    // Widths are settled before heights, since the height of a text depends on its width. A place counts from the left
    // or from the top.
    virtual float Measure(int axis) const = 0;   // of the contents, without padding
    virtual void Place(int axis, float start, float size) = 0;
    std::vector<Transform*> GetPlacedChildren() const;
    float GetAlignment(int axis) const;          // 0 to 1, from the left or the top

private:
    void Arrange(int axis);
    std::size_t GetFingerprint() const;
    bool HasChanged() const { return isChanged || GetFingerprint() != fingerprint; }

    bool isChanged = true;
    std::size_t fingerprint = 0;   // of what the children were when they were placed
};

class LinearLayout : public LayoutGroup {
public:
    float spacing = 0;
    bool controlsWidth = false, controlsHeight = false;   // gives children their preferred size
    bool expandsWidth = false, expandsHeight = false;     // shares out what is left over

    void Describe(Fields& fields) override;

protected:
    explicit LinearLayout(int axis) : along(axis) {}
    float Measure(int axis) const override;
    void Place(int axis, float start, float size) override;

private:
    bool Controls(int axis) const { return axis == 0 ? controlsWidth : controlsHeight; }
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
    int columns = 0;   // as many as fit if 0

    void Describe(Fields& fields) override;

protected:
    float Measure(int axis) const override;
    void Place(int axis, float start, float size) override;

private:
    int CountColumns(int cells) const;
};

}  // namespace Engine
