#pragma once

#include <functional>
#include <memory>
#include <vector>

namespace Engine {

class Texture;

// Places small pictures in shared textures, so that many of them can be drawn with one call. This is used for pictures
// that are created while the game runs, mostly letters. Each texture is divided into shelves, which hold pictures of
// similar height.
class DynamicAtlas {
public:
    static DynamicAtlas& Get();

    struct Place {
        std::shared_ptr<Texture> texture;
        int x = 0, y = 0;

        ~Place();   // frees the space for other pictures

    private:
        friend class DynamicAtlas;
        int page = -1, shelf = 0, width = 0;
    };
    std::shared_ptr<Place> Add(int width, int height);   // large pictures get their own texture

    std::function<void()> makeRoom;   // called before another texture is created; should delete pictures that aren't used any more

private:
    static constexpr int pageSize = 1024, largest = 512;

    struct Gap {
        int x, width;
    };
    struct Shelf {
        int y, height;
        std::vector<Gap> gaps;   // from left to right

        bool IsEmpty() const { return gaps.size() == 1 && gaps[0].width == pageSize; }
    };
    struct Page {
        std::shared_ptr<Texture> texture;
        std::vector<Shelf> shelves = {};
        int used = 0;   // total height of the shelves
    };

    bool AddToAny(int width, int height, Place& place);
    bool AddTo(Page& page, int width, int height, Place& place);
    static Shelf* FindShelf(Page& page, int width, int height);   // null if no shelf has enough space
    void Remove(const Place& place);

    std::vector<Page> pages;
};

}  // namespace Engine
