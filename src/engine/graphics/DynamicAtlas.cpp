#include "engine/graphics/DynamicAtlas.h"

#include <algorithm>

#include "engine/graphics/Texture.h"

namespace Engine {

DynamicAtlas& DynamicAtlas::Get() {
    static auto& atlas = *new DynamicAtlas;
    return atlas;
}

std::shared_ptr<DynamicAtlas::Place> DynamicAtlas::Add(int width, int height) {
    auto place = std::make_shared<Place>();
    if (width > largest || height > largest) {
        place->texture = std::make_shared<Texture>(width, height);
        return place;
    }
    if (AddToAny(width, height, *place)) return place;
    if (makeRoom && !pages.empty()) makeRoom();
    if (AddToAny(width, height, *place)) return place;
    pages.push_back({std::make_shared<Texture>(pageSize, pageSize), {}, 0});
    AddToAny(width, height, *place);
    return place;
}

bool DynamicAtlas::AddToAny(int width, int height, Place& place) {
    const auto page = std::ranges::find_if(pages, [&](Page& each) { return AddTo(each, width, height, place); });
    if (page == pages.end()) return false;
    place.page = static_cast<int>(page - pages.begin());
    place.texture = page->texture;
    place.width = width;
    return true;
}

bool DynamicAtlas::AddTo(Page& page, int width, int height, Place& place) {
    Shelf* best = nullptr;
    for (Shelf& shelf : page.shelves) {
        // To save space, a picture only goes to a shelf that is at most 1.5 times as high, unless the shelf is empty.
        const bool isFitting = shelf.height >= height && (shelf.height <= height * 3 / 2 || shelf.IsEmpty());
        if (!isFitting || (best && best->height <= shelf.height)) continue;
        if (std::ranges::any_of(shelf.gaps, [&](const Gap& gap) { return gap.width >= width; })) best = &shelf;
    }
    const int newHeight = (height + 7) / 8 * 8;
    if (!best && page.used + newHeight <= pageSize) {
        best = &page.shelves.emplace_back(Shelf{page.used, newHeight, {{0, pageSize}}});
        page.used += newHeight;
    }
    if (!best) return false;

    const auto gap = std::ranges::find_if(best->gaps, [&](const Gap& each) { return each.width >= width; });
    place.x = gap->x;
    place.y = best->y;
    place.shelf = static_cast<int>(best - page.shelves.data());
    gap->x += width;
    gap->width -= width;
    if (gap->width == 0) best->gaps.erase(gap);
    return true;
}

void DynamicAtlas::Remove(const Place& place) {
    Page& page = pages[place.page];
    auto& gaps = page.shelves[place.shelf].gaps;
    auto after = std::ranges::find_if(gaps, [&](const Gap& gap) { return gap.x > place.x; });
    after = gaps.insert(after, {place.x, place.width});
    const auto join = [&](auto left) {
        if (left + 1 == gaps.end() || left->x + left->width != (left + 1)->x) return;
        left->width += (left + 1)->width;
        gaps.erase(left + 1);
    };
    join(after);
    if (after != gaps.begin()) join(after - 1);
    if (std::ranges::all_of(page.shelves, &Shelf::IsEmpty)) {
        // Frees the old texture. The new texture takes no memory until it is drawn.
        page = {std::make_shared<Texture>(pageSize, pageSize), {}, 0};
    }
}

DynamicAtlas::Place::~Place() {
    if (page >= 0) Get().Remove(*this);
}

}  // namespace Engine
