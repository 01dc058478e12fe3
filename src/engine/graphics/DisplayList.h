#pragma once

#include <cstdint>
#include <vector>

#include "engine/graphics/Graphic.h"

namespace Engine {

class Canvas;
class CanvasGroup;
class Mask;

// All that is shown, from back to front: the renderer draws it so, and a touch looks from its end for what it meets.
// The tree is walked again only when it has changed; orders and fading are looked up each time.
class DisplayList {
public:
    struct Item {
        Graphic* graphic;
        float alpha;   // of the CanvasGroups above
        int mask;      // the innermost one above, or -1
        bool drifts;
    };
    struct MaskNode {
        const Mask* mask;
        int outer;   // or -1
    };

    static const DisplayList& Refresh();

    const std::vector<Item>& GetItems() const { return items; }
    const std::vector<MaskNode>& GetMasks() const { return masks; }

private:
    // Where in the tree a graphic hangs: indexes of the nearest nodes of each kind.
    struct Place {
        int group = 0, fade = -1, mask = -1;
        bool drifts = false;
    };
    // What sorts its contents as one item among its neighbours: a SortingGroup or a Canvas; the first is the whole
    // world.
    struct Group {
        const SortingGroup* sorting = nullptr;
        const Canvas* canvas = nullptr;
        int outer = 0;
        int effective = 0;   // a canvas that doesn't override the sorting leaves its contents to the group around it
    };
    struct Fade {
        const CanvasGroup* group;
        int outer;
        float alpha;
    };
    struct Entry {          // in tree order
        Graphic* graphic;   // none for a group
        Place place;
    };
    struct Key {
        std::uint64_t group, order;
        auto operator<=>(const Key&) const = default;
    };

    void Walk(const SceneObject& object, Place place);
    void FindGroups();
    void FindAlphas();
    bool FindKeys();
    void Sort();
    void AddContents(int group);

    int treeRevision = -1;
    std::vector<Entry> entries;
    std::vector<Group> groups;
    std::vector<Fade> fades;
    std::vector<MaskNode> masks;
    std::vector<Key> keys, oldKeys, sorted;
    std::vector<int> firstOfGroup;
    std::vector<int> order;   // of entries
    std::vector<Item> items;
};

}  // namespace Engine
