#pragma once

#include <functional>
#include <memory>
#include <vector>

namespace Engine {

class Texture;

// Room for pictures that come and go while the game runs, mostly texts. They stand on shelves of like height in
// textures that they share, so that many are drawn at once.
class PictureShelves {
public:
    static PictureShelves& Get();

    struct Place {
        std::shared_ptr<Texture> texture;
        int x = 0, y = 0;

        ~Place();   // leaves its room to others

    private:
        friend class PictureShelves;
        int page = -1, shelf = 0, width = 0;
    };
    std::shared_ptr<Place> Add(int width, int height);   // large ones get a texture of their own

    std::function<void()> makeRoom;   // asks who keeps pictures that nobody shows, before another texture is needed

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
        std::vector<Shelf> shelves;
        int used = 0;   // height
    };

    bool AddToAny(int width, int height, Place& place);
    bool AddTo(Page& page, int width, int height, Place& place);
    void Remove(const Place& place);

    std::vector<Page> pages;
};

}  // namespace Engine
