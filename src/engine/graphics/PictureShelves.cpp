#include "engine/graphics/PictureShelves.h"

#include <algorithm>

#include "engine/graphics/Texture.h"

namespace Engine {

PictureShelves& PictureShelves::Get() {
    static auto& shelves = *new PictureShelves;
    return shelves;
}

std::shared_ptr<PictureShelves::Place> PictureShelves::Add(int width, int height) {
    auto place = std::make_shared<Place>();
    if (width > largest || height > largest) {
        place->texture = std::make_shared<Texture>(width, height);
        return place;
    }
    for (std::size_t i = 0; place->page < 0; ++i) {
        if (i == pages.size()) pages.push_back({std::make_shared<Texture>(pageSize, pageSize), {}, 0});
        if (!AddTo(pages[i], width, height, *place)) continue;
        place->page = static_cast<int>(i);
        place->texture = pages[i].texture;
        place->width = width;
    }
    return place;
}

bool PictureShelves::AddTo(Page& page, int width, int height, Place& place) {
    Shelf* best = nullptr;
    for (Shelf& shelf : page.shelves) {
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

void PictureShelves::Remove(const Place& place) {
    auto& gaps = pages[place.page].shelves[place.shelf].gaps;
    auto after = std::ranges::find_if(gaps, [&](const Gap& gap) { return gap.x > place.x; });
    after = gaps.insert(after, {place.x, place.width});
    const auto join = [&](auto left) {
        if (left + 1 == gaps.end() || left->x + left->width != (left + 1)->x) return;
        left->width += (left + 1)->width;
        gaps.erase(left + 1);
    };
    join(after);
    if (after != gaps.begin()) join(after - 1);
}

PictureShelves::Place::~Place() {
    if (page >= 0) Get().Remove(*this);
}

}  // namespace Engine
