#include "engine/graphics/DisplayList.h"

#include "engine/graphics/Canvas.h"
#include "engine/graphics/Drifting.h"
#include "engine/graphics/Image.h"
#include "engine/scene/World.h"

namespace Engine {
namespace {

enum class Role { Other, Graphic, Canvas, CanvasGroup, SortingGroup, Mask, Drifting };

// Returns how a component affects the order or the look of graphics.
Role FindRole(const Component& component) {
    if (dynamic_cast<const Graphic*>(&component)) return Role::Graphic;
    if (dynamic_cast<const Canvas*>(&component)) return Role::Canvas;
    if (dynamic_cast<const CanvasGroup*>(&component)) return Role::CanvasGroup;
    if (dynamic_cast<const SortingGroup*>(&component)) return Role::SortingGroup;
    if (dynamic_cast<const Mask*>(&component)) return Role::Mask;
    if (dynamic_cast<const Drifting*>(&component)) return Role::Drifting;
    return Role::Other;
}

// Caches the role of each component type, because FindRole() is too slow for large trees.
Role GetRole(const Component& component) {
    struct Known {
        const std::type_info* type = nullptr;
        Role role = Role::Other;
    };
    static std::array<Known, 1024> cache;
    const std::type_info* type = &typeid(component);
    // Type infos are at least 16 bytes apart, so their addresses differ without the last 4 bits.
    Known& known = cache[(reinterpret_cast<std::uintptr_t>(type) / 16) % cache.size()];
    if (known.type != type) known = {type, FindRole(component)};   // replaces a type that has the same place in the cache
    return known.role;
}

}  // namespace

// Returns all visible graphics, from back to front. Called in each frame, and when the player touches the screen. It only walks the
// tree if objects or components have changed, and only sorts the graphics if their order may have changed.
const DisplayList& DisplayList::Refresh() {
    static auto& list = *new DisplayList;
    World& world = World::Get();
    const bool hasTreeChanged = std::exchange(list.treeRevision, world.GetTreeRevision()) != world.GetTreeRevision();
    if (hasTreeChanged) {
        list.entries.clear();
        list.fades.clear();
        list.masks.clear();
        list.groups.assign(1, {});   // the first group is the whole world
        for (auto& scene : world.GetScenes()) {
            for (auto& root : scene->GetRoots()) list.Walk(*root, {});
        }
    }
    list.FindGroups();
    list.FindAlphas();
    const bool haveKeysChanged = list.FindKeys();
    if (haveKeysChanged || hasTreeChanged) list.Sort();

    list.items.clear();
    for (const int index : list.order) {
        const Entry& entry = list.entries[index];
        const float alpha = entry.place.fade < 0 ? 1 : list.fades[entry.place.fade].alpha;
        list.items.push_back({entry.graphic, alpha, entry.place.mask, entry.place.drifts});
    }
    return list;
}

// Adds the graphics of an object, and of all objects below it, to `entries`. `place` has the indexes of the nearest group,
// CanvasGroup and mask above the object. Groups are graphics that are sorted as one item.
void DisplayList::Walk(const SceneObject& object, Place place) {
    if (!object.IsActive()) return;
    const auto& components = object.GetComponents();
    const auto addGroup = [&](Group group) {
        group.outer = place.group;
        place.group = static_cast<int>(groups.size());
        groups.push_back(group);
        entries.push_back({.graphic = nullptr, .place = place});   // stands for the group itself
    };
    const int outerMask = place.mask;   // also for the object's own graphics, because a mask only hides what is below it
    bool hidesPicture = false;          // true if the object's picture is only the shape of a mask
    for (auto& component : components) {
        if (!component->IsActiveAndEnabled()) continue;
        switch (GetRole(*component)) {
            case Role::Canvas: addGroup({.canvas = static_cast<const Canvas*>(component.get())}); break;
            case Role::SortingGroup: addGroup({.sorting = static_cast<const SortingGroup*>(component.get())}); break;
            case Role::CanvasGroup:
                fades.push_back({static_cast<const CanvasGroup*>(component.get()), place.fade, 1});
                place.fade = static_cast<int>(fades.size()) - 1;
                break;
            case Role::Mask:
                masks.push_back({static_cast<const Mask*>(component.get()), place.mask});
                place.mask = static_cast<int>(masks.size()) - 1;
                hidesPicture = masks.back().mask->usesPicture && !masks.back().mask->showsPicture;
                break;
            case Role::Drifting: place.drifts = true; break;
            default: break;
        }
    }
    for (auto& component : components) {
        if (hidesPicture || !component->IsActiveAndEnabled() || GetRole(*component) != Role::Graphic) continue;
        entries.push_back({static_cast<Graphic*>(component.get()), {place.group, place.fade, outerMask, place.drifts}});
    }
    for (auto& child : object.GetChildren()) Walk(*child, place);
}

// Finds out for each group which group sorts its contents (`effective`). Usually, that is the group itself. But a canvas inside
// another canvas leaves it to the outer one, unless overridesSorting is set.
void DisplayList::FindGroups() {
    for (std::size_t i = 1; i < groups.size(); ++i) {   // the first group is the whole world; outer groups come before inner ones
        Group& group = groups[i];
        const bool isNested = group.canvas && groups[groups[group.outer].effective].canvas;
        group.effective =
            isNested && !group.canvas->overridesSorting ? groups[group.outer].effective : static_cast<int>(i);
    }
}

// Finds the opacity of everything below each CanvasGroup. It is multiplied by the opacity of the CanvasGroups above.
void DisplayList::FindAlphas() {
    for (Fade& fade : fades) {   // outer ones come first, so their opacity is already known
        const bool isIndependent = fade.outer < 0 || fade.group->ignoresParentGroups;
        fade.alpha = fade.group->alpha * (isIndependent ? 1 : fades[fade.outer].alpha);
    }
}

// Finds the sorting keys of all entries, which are graphics and groups of graphics. Entries are sorted by the group that contains
// them, then by sorting layer, by sorting order, and by their position in the tree. Returns true if a key has changed.
bool DisplayList::FindKeys() {
    std::swap(keys, oldKeys);
    keys.clear();
    for (std::size_t i = 0; i < entries.size(); ++i) {
        const Entry& entry = entries[i];
        int container = groups[entry.place.group].effective, layer = 0, sortingOrder = 0;
        if (entry.graphic) {
            // For example, the shadow of an object may have to be behind all neighbouring objects.
            if (entry.graphic->standsOutsideGroup) container = groups[groups[container].outer].effective;
            layer = entry.graphic->GetSortingLayer();
            sortingOrder = entry.graphic->GetSortingOrder();
        } else {
            const Group& group = groups[entry.place.group];
            if (container != entry.place.group) continue;   // skip groups that don't sort their own contents
            container = groups[group.outer].effective;
            // A canvas that overrides its sorting ignores the canvases around it. It is sorted within the nearest
            // SortingGroup.
            while (group.canvas && groups[container].canvas) container = groups[groups[container].outer].effective;
            layer = group.canvas ? group.canvas->sortingLayer : group.sorting->sortingLayer;
            sortingOrder = group.canvas ? group.canvas->sortingOrder : group.sorting->sortingOrder;
        }
        // A key consists of four numbers with 32 bits each. Layers and sorting orders can be negative, and must stay in order
        // although the key has no sign.
        const auto toUnsigned = [](int number) { return static_cast<std::uint32_t>(number) ^ 0x80000000u; };
        keys.push_back({.group = std::uint64_t(container) << 32 | toUnsigned(layer),
                        .order = std::uint64_t(toUnsigned(sortingOrder)) << 32 | i});
    }
    return keys != oldKeys;
}

// Fills `order` with the indexes of all graphics, from back to front. In the sorted keys, the contents of a group are side by side.
void DisplayList::Sort() {
    sorted = keys;
    std::ranges::sort(sorted);
    firstOfGroup.assign(groups.size(), static_cast<int>(sorted.size()));
    for (std::size_t i = sorted.size(); i-- > 0;) firstOfGroup[sorted[i].group >> 32] = static_cast<int>(i);
    order.clear();
    AddContents(/*group=*/0);   // the whole world
}

// Adds all graphics of a group to `order`, from back to front. Groups inside this group are added as one block.
void DisplayList::AddContents(int group) {
    const auto isInGroup = [&](std::size_t at) {
        return at < sorted.size() && static_cast<int>(sorted[at].group >> 32) == group;
    };
    for (std::size_t i = firstOfGroup[group]; isInGroup(i); ++i) {
        const int index = static_cast<int>(sorted[i].order);   // the lower half of the key; the upper half is the sorting order
        if (entries[index].graphic) {
            order.push_back(index);
        } else {
            AddContents(entries[index].place.group);
        }
    }
}

}  // namespace Engine
