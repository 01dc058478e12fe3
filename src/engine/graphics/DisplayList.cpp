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

// Returns how a component affects the order or the look of graphics. FindRole() is too slow to ask it for each component of each
// object, so this function remembers its results. They only depend on the component's type.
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

// Returns all visible graphics, such as pictures and texts, from back to front. Called in each frame to draw them, and when the
// player touches the screen.
const DisplayList& DisplayList::Refresh() {
    static auto& list = *new DisplayList;
    // Walking through all objects takes long, so this is only done if objects or components were added, removed, shown or hidden.
    const int treeRevision = World::Get().GetTreeRevision();
    const bool hasTreeChanged = list.treeRevision != treeRevision;
    list.treeRevision = treeRevision;
    if (hasTreeChanged) list.WalkAll();

    list.FindGroups();
    list.FindAlphas();
    const bool haveKeysChanged = list.FindKeys();   // the game can move graphics to the front or to the back at any time
    if (haveKeysChanged || hasTreeChanged) list.Sort();
    list.FillItems();
    return list;
}

// Fills `items`, which the renderer draws, and in which Pick() searches for the graphic that the player touches. They are sorted
// from back to front, and have their present opacity.
void DisplayList::FillItems() {
    items.clear();
    for (const int index : drawingOrder) {
        const Place& place = entries[index].place;
        const bool isBelowCanvasGroup = place.fade >= 0;   // a CanvasGroup changes the opacity of everything below it
        const float alpha = isBelowCanvasGroup ? fades[place.fade].alpha : 1;
        items.push_back({entries[index].graphic, alpha, place.mask, place.isMovingDecoration});
    }
}

// Finds all graphics of all scenes.
void DisplayList::WalkAll() {
    entries.clear();
    fades.clear();
    masks.clear();
    groups.assign(1, {});   // the first group is the whole world, with all graphics that are in no other group
    for (auto& scene : World::Get().GetScenes()) {
        for (auto& root : scene->GetRoots()) Walk(*root, {});
    }
}

// Adds the graphics of an object, and of all objects below it in the tree, to `entries`. Objects can affect everything below them,
// for example hide it with a mask. `above` says what affects this object.
void DisplayList::Walk(const SceneObject& object, const Place& above) {
    if (!object.IsActive()) return;
    Place below = above;   // what affects the objects below this one
    for (auto& component : object.GetComponents()) {
        if (component->IsActiveAndEnabled()) AddEffect(*component, below);
    }

    // What affects the object's own graphics. Its own mask doesn't, because a mask only hides what is below its object.
    Place own = below;
    own.mask = above.mask;
    // A mask can have the shape of its object's picture. The picture itself is then only drawn if `showsPicture` is set.
    const Mask* ownMask = below.mask != above.mask ? masks[below.mask].mask : nullptr;
    const bool isPictureOnlyShapeOfMask = ownMask && ownMask->usesPicture && !ownMask->showsPicture;
    if (!isPictureOnlyShapeOfMask) {
        for (auto& component : object.GetComponents()) {
            const bool isVisibleGraphic = component->IsActiveAndEnabled() && GetRole(*component) == Role::Graphic;
            if (isVisibleGraphic) entries.push_back({static_cast<Graphic*>(component.get()), own});
        }
    }
    for (auto& child : object.GetChildren()) Walk(*child, below);
}

// Some components affect all graphics of their object and of the objects below it, for example by changing their opacity. If this
// is such a component, stores it in `place`, which has the nearest component of each kind.
void DisplayList::AddEffect(const Component& component, Place& place) {
    switch (GetRole(component)) {
        // The graphics below a Canvas or a SortingGroup form a group: nothing else is drawn between them.
        case Role::Canvas: AddGroup({.canvas = static_cast<const Canvas*>(&component)}, place); break;
        case Role::SortingGroup: AddGroup({.sorting = static_cast<const SortingGroup*>(&component)}, place); break;
        case Role::CanvasGroup:   // changes the opacity
            fades.push_back({.canvasGroup = static_cast<const CanvasGroup*>(&component), .outer = place.fade});
            place.fade = static_cast<int>(fades.size()) - 1;
            break;
        case Role::Mask:
            masks.push_back({static_cast<const Mask*>(&component), /*outer=*/place.mask});
            place.mask = static_cast<int>(masks.size()) - 1;
            break;
        // Decoration that always moves, such as lanterns in the wind. If nothing else changes, the screen is drawn less often.
        case Role::Drifting: place.isMovingDecoration = true; break;
        default: break;
    }
}

// Adds a group of graphics, and stores in `place` that the following graphics belong to it.
void DisplayList::AddGroup(Group group, Place& place) {
    group.outer = place.group;
    place.group = static_cast<int>(groups.size());
    groups.push_back(group);
    entries.push_back({.group = place.group});   // the group is sorted like a single graphic
}

// A Canvas or a SortingGroup is a group: it sorts the graphics below it from back to front. There is one exception: the graphics of
// a canvas inside another canvas are sorted by the outer one, unless overridesSorting is set. Finds the group that sorts the
// graphics of each group, and stores its index in `sortedBy`.
void DisplayList::FindGroups() {
    for (std::size_t i = 1; i < groups.size(); ++i) {   // the first group is the whole world, which always sorts its contents
        Group& group = groups[i];
        const int outerSorter = groups[group.outer].sortedBy;   // already known, because outer groups come first
        const bool isCanvasInCanvas = group.canvas && groups[outerSorter].canvas;
        const bool sortsItsContents = !isCanvasInCanvas || group.canvas->overridesSorting;
        group.sortedBy = sortsItsContents ? static_cast<int>(i) : outerSorter;
    }
}

// Finds the opacity of everything below each CanvasGroup. It is multiplied by the opacity of the CanvasGroups above.
void DisplayList::FindAlphas() {
    for (Fade& fade : fades) {   // outer ones come first, so their opacity is already known
        const bool isIndependent = fade.outer < 0 || fade.canvasGroup->ignoresParentGroups;
        fade.alpha = fade.canvasGroup->alpha * (isIndependent ? 1 : fades[fade.outer].alpha);
    }
}

// Finds the keys by which all graphics are sorted from back to front. Graphics that belong together, for example all parts of a
// popup, form a group. Such a group also has a key, because it is sorted like a single graphic. Returns true if a key has changed
// since the last call.
bool DisplayList::FindKeys() {
    std::swap(keys, oldKeys);
    keys.clear();
    for (int i = 0; i < static_cast<int>(entries.size()); ++i) {
        const Entry& entry = entries[i];
        if (entry.graphic) {
            keys.push_back(GetKeyOfGraphic(entry, i));
        } else {
            // A canvas inside another canvas can leave the sorting of its contents to the outer one. It then needs no key.
            const bool sortsItsContents = groups[entry.group].sortedBy == entry.group;
            if (sortsItsContents) keys.push_back(GetKeyOfGroup(entry.group, i));
        }
    }
    return keys != oldKeys;
}

// Returns the key by which a graphic is sorted among the others of its group. `index` is its position in the tree, which decides if
// everything else is equal.
DisplayList::Key DisplayList::GetKeyOfGraphic(const Entry& entry, int index) const {
    const Graphic& graphic = *entry.graphic;
    int group = groups[entry.place.group].sortedBy;   // usually the graphic's own group, but some groups leave this to an outer one
    // Some graphics are sorted outside of their group. For example, a shadow is drawn behind all neighbouring objects, and not only
    // behind its own object.
    if (graphic.standsOutsideGroup) group = GetGroupAround(group);
    return {.group = group, .layer = graphic.GetSortingLayer(), .sortingOrder = graphic.GetSortingOrder(), .entry = index};
}

// Returns the next group around `group` that sorts its own contents. For the whole world, that is the world itself.
int DisplayList::GetGroupAround(int group) const { return groups[groups[group].outer].sortedBy; }

// The graphics of a group, for example all parts of a popup, are drawn together. So the group around it sorts it like a single
// graphic. Returns the key for that. `entry` is the position of the group in the tree, which decides if everything else is equal.
DisplayList::Key DisplayList::GetKeyOfGroup(int group, int entry) const {
    int groupAround = GetGroupAround(group);
    if (const SortingGroup* sorting = groups[group].sorting) {
        return {.group = groupAround, .layer = sorting->sortingLayer, .sortingOrder = sorting->sortingOrder, .entry = entry};
    }
    // The group is a canvas. For example, a popup can be in front of everything, although it is inside the canvas of a page. So
    // other canvases around it don't count, but only the nearest SortingGroup, or the whole world.
    while (groups[groupAround].canvas) groupAround = GetGroupAround(groupAround);
    const Canvas* canvas = groups[group].canvas;
    return {.group = groupAround, .layer = canvas->sortingLayer, .sortingOrder = canvas->sortingOrder, .entry = entry};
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
