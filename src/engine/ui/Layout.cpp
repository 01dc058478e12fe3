#include "engine/ui/Layout.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/World.h"

namespace Engine {

REGISTER_COMPONENT(LayoutElement)
REGISTER_COMPONENT(HorizontalLayout)
REGISTER_COMPONENT(VerticalLayout)
REGISTER_COMPONENT(GridLayout)

namespace {

// How large a child of a layout group wants to be. Additional space is distributed in proportion to `flexible`.
struct SizeRequest {
    float min, preferred, flexible;
};

// Returns the size that the child's content needs, for example its text. Axis 0 is the width, and axis 1 the height.
float GetContentSize(const Transform& child, int axis) {
    for (auto& component : child.GetObject().GetComponents()) {
        if (const auto* measured = dynamic_cast<IMeasured*>(component.get())) return measured->GetContentSize(axis);
    }
    return child.GetSize()[axis];
}

// A layout group places the objects inside it (its children), for example in a row. Returns how large a child wants to be. Axis 0
// is the width, and axis 1 the height. `canBeResized` tells whether the group changes the sizes of its children.
SizeRequest GetSizeRequest(const Transform& child, int axis, bool canBeResized) {
    if (!canBeResized) {
        // The child keeps its own size. But if it is a group that adapts to its own contents, it may not have its new size yet.
        const auto group = child.GetComponent<LayoutGroup>();
        const float size = group && group->AdaptsToContents(axis) ? group->GetContentSize(axis) : child.GetSize()[axis];
        return {.min = size, .preferred = size, .flexible = 0};
    }
    SizeRequest request{.min = 0, .preferred = -1, .flexible = 0};
    if (const auto element = child.GetComponent<LayoutElement>()) {   // some children have their own settings
        request.min = std::max(0.0f, element->minSize[axis]);
        request.preferred = element->preferredSize[axis];
        request.flexible = std::max(0.0f, element->flexibleSize[axis]);
    }
    const bool hasPreferredSize = request.preferred >= 0;
    if (!hasPreferredSize) request.preferred = GetContentSize(child, axis);
    request.preferred = std::max(request.preferred, request.min);
    return request;
}

void SetPlace(Transform& child, int axis, float start, float size) {
    child.SetInsetFromParentEdge(axis == 0 ? Edge::Left : Edge::Top, start, size);
}

}  // namespace

// Updates all layout groups that have changed, once per frame. If groups are nested, it begins with the outermost one.
class LayoutPass {
public:
    static LayoutPass& Get() {
        static auto& pass = *new LayoutPass;
        return pass;
    }

    std::vector<LayoutGroup*> groups;

private:
    LayoutPass() { World::Get().layoutPhase.Add([this] { Run(); }); }

    void Run() {
        for (std::size_t i = 0; i < groups.size(); ++i) {
            if (groups[i]->HasChanged()) FindOutermost(*groups[i]).Rebuild();
        }
    }

    // Groups can be inside others. The size of a group can depend on the groups inside it, and the other way round. So they are
    // always arranged together, beginning with the outermost one, which this function returns.
    static LayoutGroup& FindOutermost(LayoutGroup& group) {
        LayoutGroup* outermost = &group;
        for (SceneObject* at = group.GetObject().GetParent(); at; at = at->GetParent()) {
            const auto above = at->GetComponent<LayoutGroup>();
            if (!above || !above->IsActiveAndEnabled()) break;
            outermost = above.Get();
        }
        return *outermost;
    }
};

void LayoutElement::Describe(Fields& fields) {
    LIST_FIELDS(fields, minSize, preferredSize, flexibleSize, ignoresLayout);
}

void LayoutElement::OnFieldsChanged() {
    const Transform* parent = GetTransform().GetParent();
    if (const auto group = parent ? parent->GetComponent<LayoutGroup>() : nullptr) group->MarkChanged();
}

void LayoutGroup::Describe(Fields& fields) {
    LIST_FIELDS(fields, padding, alignment, fitsWidth, fitsHeight);
}

void LayoutGroup::OnEnable() {
    MarkChanged();
    LayoutPass::Get().groups.push_back(this);
}

void LayoutGroup::OnDisable() { std::erase(LayoutPass::Get().groups, this); }

float LayoutGroup::GetContentSize(int axis) const { return Measure(axis) + padding[axis] + padding[axis + 2]; }

void LayoutGroup::Rebuild() {
    Arrange(0);
    Arrange(1);
}

void LayoutGroup::Refresh() {
    if (HasChanged()) Rebuild();
}

// A layout group places the objects inside it (its children), for example in a row. Called for the horizontal axis (0), and then
// for the vertical one (1).
void LayoutGroup::Arrange(int axis) {
    Transform& own = GetTransform();
    if (AdaptsToContents(axis)) {   // the group is as large as its contents
        Vector2 size = own.GetSize();
        size[axis] = GetContentSize(axis);
        own.SetSize(size);
    }
    const float paddingBefore = padding[axis], paddingAfter = padding[axis + 2];   // `padding` has left, top, right, bottom
    Place(axis, /*start=*/paddingBefore, /*size=*/own.GetSize()[axis] - paddingBefore - paddingAfter);
    for (Transform* child : GetPlacedChildren()) {
        if (const auto group = child->GetComponent<LayoutGroup>()) group->Arrange(axis);
    }
    // From these two values, HasChanged() knows that the children needn't be placed again. They are set for each axis, but only the
    // second time matters.
    isChanged = false;
    fingerprint = GetFingerprint();   // changes when a child gets another size
}

// Returns the children that the group arranges: all that are active and don't ignore the layout.
std::vector<Transform*> LayoutGroup::GetPlacedChildren() const {
    std::vector<Transform*> placed;
    for (auto& child : GetObject().GetChildren()) {
        if (!child->IsActiveSelf()) continue;
        const auto element = child->GetComponent<LayoutElement>();
        if (!element || !element->ignoresLayout) placed.push_back(&child->GetTransform());
    }
    return placed;
}

float LayoutGroup::GetAlignment(int axis) const {
    const int place = static_cast<int>(alignment);
    return static_cast<float>(axis == 0 ? place % 3 : place / 3) * 0.5f;
}

// Returns a hash of the children and their sizes. If it changes, they have to be arranged again.
std::size_t LayoutGroup::GetFingerprint() const {
    std::size_t print = 0;
    const auto mix = [&](std::size_t value) { print = (print ^ value) * 0x9E3779B97F4A7C15u; };
    const auto mixSize = [&](Vector2 size) { mix(std::bit_cast<std::size_t>(size)); };
    mixSize(GetTransform().GetSize());
    for (auto& child : GetObject().GetChildren()) {
        if (!child->IsActiveSelf()) continue;
        mix(reinterpret_cast<std::size_t>(child.get()));
        mixSize(child->GetTransform().GetSize());
    }
    return print;
}

void LinearLayout::Describe(Fields& fields) {
    LayoutGroup::Describe(fields);
    LIST_FIELDS(fields, spacing, controlsWidth, controlsHeight, expandsWidth, expandsHeight);
}

// Returns the size that all children need together. `along` is the axis on which they are side by side.
float LinearLayout::Measure(int axis) const {
    const auto children = GetPlacedChildren();
    float sum = 0, largest = 0;
    for (const Transform* child : children) {
        const float size = GetSizeRequest(*child, axis, ResizesChildren(axis)).preferred;
        sum += size;
        largest = std::max(largest, size);
    }
    if (axis != along) return largest;
    return children.empty() ? 0 : sum + spacing * static_cast<float>(children.size() - 1);
}

void LinearLayout::Place(int axis, float start, float size) {
    if (axis == along) {
        PlaceAlong(start, size);
    } else {
        PlaceAcross(start, size);
    }
}

// Places the objects in a row, or in a column, one after another. `start` is where the first one begins, and `size` is the space
// for all of them.
void LinearLayout::PlaceAlong(float start, float size) {
    const auto children = GetPlacedChildren();
    if (children.empty()) return;
    std::vector<SizeRequest> requests;   // how large each child wants to be
    SizeRequest sum{0, 0, 0};
    for (const Transform* child : children) {
        SizeRequest request = GetSizeRequest(*child, along, ResizesChildren(along));
        if (Expands(along)) request.flexible = std::max(request.flexible, 1.0f);
        sum = {sum.min + request.min, sum.preferred + request.preferred, sum.flexible + request.flexible};
        requests.push_back(request);
    }

    // If there isn't enough space for the preferred sizes, all children get smaller, but not smaller than their minimum sizes. They
    // keep this share of the difference between both, from 0 to 1.
    const float available = size - spacing * static_cast<float>(children.size() - 1);
    const float difference = sum.preferred - sum.min;
    const float keptShare = difference > 0 ? std::clamp((available - sum.min) / difference, 0.0f, 1.0f) : 1;
    const float needed = sum.min + difference * keptShare;
    // If there is too much space, the flexible children share it. If none is flexible, it remains empty. Then the alignment decides
    // how much of it is before the first child.
    const float additional = std::max(0.0f, available - sum.preferred);
    const bool hasFlexible = sum.flexible > 0;
    if (!hasFlexible) start += (available - needed) * GetAlignment(along);

    for (std::size_t i = 0; i < children.size(); ++i) {
        const SizeRequest& request = requests[i];
        const float childSize = request.min + (request.preferred - request.min) * keptShare;
        const float cellSize = childSize + (hasFlexible ? additional * request.flexible / sum.flexible : 0);
        if (ResizesChildren(along)) {
            SetPlace(*children[i], along, start, cellSize);
        } else {   // the child keeps its size, and may not fill its cell
            SetPlace(*children[i], along, start + (cellSize - childSize) * GetAlignment(along), childSize);
        }
        start += cellSize + spacing;
    }
}

// Places the children on the other axis, for example the height in a horizontal layout. Each can use the whole size of the group.
void LinearLayout::PlaceAcross(float start, float size) {
    const int axis = 1 - along;
    for (Transform* child : GetPlacedChildren()) {
        const SizeRequest request = GetSizeRequest(*child, axis, ResizesChildren(axis));
        const bool grows = ResizesChildren(axis) && (request.flexible > 0 || Expands(axis));
        float childSize = request.preferred;
        if (grows) {
            childSize = size;
        } else if (ResizesChildren(axis)) {
            childSize = std::clamp(size, request.min, request.preferred);
        }
        SetPlace(*child, axis, start + (size - childSize) * GetAlignment(axis), childSize);
    }
}

void GridLayout::Describe(Fields& fields) {
    LayoutGroup::Describe(fields);
    LIST_FIELDS(fields, cellSize, spacing, columns);
}

// Returns the number of columns for this many cells. Unless `columns` is set, there are as many as fit.
int GridLayout::CountColumns(int cells) const {
    constexpr float roundingError = 0.001f;
    if (columns > 0) return std::min(columns, std::max(cells, 1));
    const float left = padding.x, right = padding.z;
    const float width = GetTransform().GetSize().x - left - right;
    const int fitting = static_cast<int>((width + spacing.x + roundingError) / (cellSize.x + spacing.x));
    return std::clamp(fitting, 1, std::max(cells, 1));
}

// Returns the width of all columns (axis 0), or the height of all rows (axis 1).
float GridLayout::Measure(int axis) const {
    const int cells = static_cast<int>(GetPlacedChildren().size());
    if (cells == 0) return 0;
    const int columnCount = CountColumns(cells), rowCount = (cells + columnCount - 1) / columnCount;
    const int count = axis == 0 ? columnCount : rowCount;
    return static_cast<float>(count) * (cellSize[axis] + spacing[axis]) - spacing[axis];
}

// Places the children in rows, beginning at the upper left. All cells have the same size. Called for the horizontal axis (0), and
// then for the vertical one (1). `start` is the distance from the left or upper edge of the group.
void GridLayout::Place(int axis, float start, float size) {
    const auto children = GetPlacedChildren();
    const int columnCount = CountColumns(static_cast<int>(children.size()));
    start += (size - Measure(axis)) * GetAlignment(axis);
    for (int i = 0; i < static_cast<int>(children.size()); ++i) {
        const int cell = axis == 0 ? i % columnCount : i / columnCount;   // the number of the column or row
        SetPlace(*children[i], axis, start + static_cast<float>(cell) * (cellSize[axis] + spacing[axis]),
                 cellSize[axis]);
    }
}

}  // namespace Engine
