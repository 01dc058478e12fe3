#pragma once

#include <vector>

#include "engine/graphics/Graphic.h"

namespace Engine {

class Canvas;
class CanvasGroup;
class Mask;

// All visible graphics, from back to front. The renderer draws them in this order. To find what the player touches,
// Pick() goes through them in reverse order. Refresh() only walks the whole tree if objects or components have changed.
// It always updates sorting orders and opacity.
class DisplayList {
public:
    struct Item {
        Graphic* graphic;
        float alpha;   // combined opacity of all CanvasGroups above the graphic
        int mask;      // index of the innermost mask above the graphic, or -1
        bool isMovingDecoration;
    };
    struct MaskNode {
        const Mask* mask;
        int outer;   // index of the next mask above this one, or -1
    };

    static const DisplayList& Refresh();

    const std::vector<Item>& GetItems() const { return items; }
    const std::vector<MaskNode>& GetMasks() const { return masks; }

private:
    // The position of a graphic in the tree: indexes of the nearest group, CanvasGroup and mask above it.
    struct Place {
        int group = 0, fade = -1, mask = -1;
        bool isMovingDecoration = false;
    };
    // A SortingGroup or a Canvas. Other graphics are drawn either behind or in front of the whole group. The first
    // group is the whole world.
    struct Group {
        const SortingGroup* sorting = nullptr;
        const Canvas* canvas = nullptr;
        int outer = 0;
        int sortedBy = 0;   // index of the group that sorts the contents: this group or one around it
    };
    struct Fade {   // changes the opacity of everything below an object
        const CanvasGroup* canvasGroup;
        int outer;
        float alpha = 1;   // set by FindAlphas()
    };
    struct Entry {   // a graphic or a group; `entries` has the same order as the tree
        Graphic* graphic = nullptr;
        Place place = {};   // of the graphic
        int group = -1;     // index of the group, if the entry is one
    };
    struct Key {   // decides the order of the entries; the first number that differs counts
        int group, layer, sortingOrder;
        int entry;   // index of the entry, which is its position in the tree
        auto operator<=>(const Key&) const = default;
    };

    void WalkAll();
    void Walk(const SceneObject& object, const Place& above);
    void AddEffect(const Component& component, Place& place);
    void AddGroup(Group group, Place& place);
    void FindGroups();
    void FindAlphas();
    bool FindKeys();
    Key GetKeyOfGraphic(const Entry& entry, int index) const;
    int GetGroupAround(int group) const;
    Key GetKeyOfGroup(int group, int entry) const;
    void Sort();
    void AddContents(int group);
    void FillItems();

    int treeRevision = -1;
    std::vector<Entry> entries;
    std::vector<Group> groups;
    std::vector<Fade> fades;
    std::vector<MaskNode> masks;
    std::vector<Key> keys, oldKeys, sortedKeys;
    std::vector<int> drawingOrder;   // indexes of `entries`, from back to front
    std::vector<Item> items;
};

}  // namespace Engine
