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

// Returns all visible graphics, from back to front. Called in each frame, and when the player touches the screen. To save time, it
// only walks the tree if objects or components have changed, and only sorts the graphics if a sorting key has changed. The key of a
// graphic consists of its group (a Canvas or a SortingGroup), its sorting layer, its sorting order and its position in the tree.
const DisplayList& DisplayList::Refresh() {
    static auto& list = *new DisplayList;
    World& world = World::Get();
    const bool hasTreeChanged = std::exchange(list.treeRevision, world.GetTreeRevision()) != world.GetTreeRevision();
    if (hasTreeChanged) {
        list.entries.clear();
        list.fades.clear();
        list.masks.clear();
        list.groups.assign(1, {});   // the first group is the whole world, with all graphics that are in no other group
        for (auto& scene : world.GetScenes()) {
            for (auto& root : scene->GetRoots()) list.Walk(*root, {});
        }
    }
    list.FindGroups();
    list.FindAlphas();
    const bool haveKeysChanged = list.FindKeys();
    if (haveKeysChanged || hasTreeChanged) list.Sort();

    list.items.clear();
    for (const int index : list.drawingOrder) {
        const Entry& entry = list.entries[index];
        const float alpha = entry.place.fade < 0 ? 1 : list.fades[entry.place.fade].alpha;
        list.items.push_back({entry.graphic, alpha, entry.place.mask, entry.place.isMovingDecoration});
    }
    return list;
}

// Adds the graphics of an object, and of all objects below it in the tree, to `entries`. Components of the objects above also
// affect these graphics. `above` has the nearest of each kind: the group that is sorted as one item (a Canvas or a SortingGroup),
// the CanvasGroup, which changes the opacity, and the mask.
void DisplayList::Walk(const SceneObject& object, const Place& above) {
    if (!object.IsActive()) return;
    const auto& components = object.GetComponents();
    Place below = above;         // what affects the objects below this one: the same, and the components of this object
    bool hidesPicture = false;   // true if the object's picture is only the shape of a mask
    const auto addGroup = [&](Group group) {
        group.outer = below.group;
        below.group = static_cast<int>(groups.size());
        groups.push_back(group);
        entries.push_back({.group = below.group});
    };
    for (auto& component : components) {
        if (!component->IsActiveAndEnabled()) continue;
        switch (GetRole(*component)) {
            case Role::Canvas: addGroup({.canvas = static_cast<const Canvas*>(component.get())}); break;
            case Role::SortingGroup: addGroup({.sorting = static_cast<const SortingGroup*>(component.get())}); break;
            case Role::CanvasGroup:
                fades.push_back({.canvasGroup = static_cast<const CanvasGroup*>(component.get()), .outer = below.fade});
                below.fade = static_cast<int>(fades.size()) - 1;
                break;
            case Role::Mask:
                masks.push_back({static_cast<const Mask*>(component.get()), below.mask});
                below.mask = static_cast<int>(masks.size()) - 1;
                hidesPicture = masks.back().mask->usesPicture && !masks.back().mask->showsPicture;
                break;
            case Role::Drifting: below.isMovingDecoration = true; break;
            default: break;
        }
    }
    Place own = below;       // the object's own graphics belong to its groups, too,
    own.mask = above.mask;   // but a mask only hides what is below it
    for (auto& component : components) {
        if (hidesPicture || !component->IsActiveAndEnabled() || GetRole(*component) != Role::Graphic) continue;
        entries.push_back({static_cast<Graphic*>(component.get()), own});
    }
    for (auto& child : object.GetChildren()) Walk(*child, below);
}

// Finds out for each group which group sorts its contents (`sortedBy`). Each SortingGroup sorts its own contents, and so does each
// canvas. Only a canvas inside another canvas leaves it to the outer one, unless overridesSorting is set.
void DisplayList::FindGroups() {
    for (std::size_t i = 1; i < groups.size(); ++i) {   // the first group is the whole world; outer groups come before inner ones
        Group& group = groups[i];
        const int outerSorter = groups[group.outer].sortedBy;
        const bool isCanvasInCanvas = group.canvas && groups[outerSorter].canvas;
        group.sortedBy = isCanvasInCanvas && !group.canvas->overridesSorting ? outerSorter : static_cast<int>(i);
    }
}

// Finds the opacity of everything below each CanvasGroup. It is multiplied by the opacity of the CanvasGroups above.
void DisplayList::FindAlphas() {
    for (Fade& fade : fades) {   // outer ones come first, so their opacity is already known
        const bool isIndependent = fade.outer < 0 || fade.canvasGroup->ignoresParentGroups;
        fade.alpha = fade.canvasGroup->alpha * (isIndependent ? 1 : fades[fade.outer].alpha);
    }
}

// Finds the sorting keys of all entries, which are graphics and groups of graphics. A group is a Canvas or a SortingGroup, and
// sorts its contents. But a canvas inside another canvas can leave this to the outer one. Entries are first sorted by the group
// that sorts them, then by sorting layer, by sorting order, and by their position in the tree. Returns true if a key has changed.
bool DisplayList::FindKeys() {
    std::swap(keys, oldKeys);
    keys.clear();
    for (int i = 0; i < static_cast<int>(entries.size()); ++i) {
        const auto& [graphic, place, group] = entries[i];
        if (graphic) {
            const int nearestSorter = groups[place.group].sortedBy;
            // For example, the shadow of an object may have to be behind all neighbouring objects.
            const int sorter = graphic->standsOutsideGroup ? GetNextSorter(nearestSorter) : nearestSorter;
            keys.push_back({sorter, graphic->GetSortingLayer(), graphic->GetSortingOrder(), i});
        } else {
            const bool sortsItsContents = groups[group].sortedBy == group;
            if (sortsItsContents) keys.push_back(GetKeyOfGroup(group, i));   // otherwise, a group around it sorts them
        }
    }
    return keys != oldKeys;
}

// Returns the next group around `group` that sorts its own contents.
int DisplayList::GetNextSorter(int group) const { return groups[groups[group].outer].sortedBy; }

// Returns the sorting key of a group (a Canvas or a SortingGroup) that sorts its own contents. The next group around it sorts it
// like a single graphic: everything else is either behind the whole group or in front of it.
DisplayList::Key DisplayList::GetKeyOfGroup(int index, int entry) const {
    const Group& group = groups[index];
    int outer = GetNextSorter(index);   // the group around this one
    if (!group.canvas) return {outer, group.sorting->sortingLayer, group.sorting->sortingOrder, entry};
    // A canvas that sorts its own contents ignores the canvases around it. It belongs to the nearest SortingGroup, or to the world.
    while (groups[outer].canvas) outer = GetNextSorter(outer);
    return {outer, group.canvas->sortingLayer, group.canvas->sortingOrder, entry};
}

// Finds the order in which all graphics are drawn, from back to front. Graphics belong to groups, and the outermost group is the
// whole world.
void DisplayList::Sort() {
    sortedKeys = keys;
    std::ranges::sort(sortedKeys);
    drawingOrder.clear();
    constexpr int wholeWorld = 0;
    AddContents(wholeWorld);
}

// A group consists of graphics that are drawn one after another, with nothing else between them, for example all parts of a popup.
// It can contain other groups. Adds the graphics of a group to `drawingOrder`, from back to front.
void DisplayList::AddContents(int group) {
    // There is a key for each graphic and each inner group. The keys of a group are side by side, sorted from back to front.
    const auto keysOfContents = std::ranges::equal_range(sortedKeys, group, {}, &Key::group);
    for (const Key& key : keysOfContents) {
        const Entry& entry = entries[key.entry];
        if (entry.graphic) {
            drawingOrder.push_back(key.entry);
        } else {
            const int innerGroup = entry.group;
            AddContents(innerGroup);
        }
    }
}

}  // namespace Engine
