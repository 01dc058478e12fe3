#include "engine/graphics/DynamicAtlas.h"

#include <algorithm>

#include "engine/graphics/Texture.h"

namespace Engine {

DynamicAtlas& DynamicAtlas::Get() {
    static auto& atlas = *new DynamicAtlas;
    return atlas;
}

// Reserves space for a small picture in a texture that many pictures share. The space is free again when the result is deleted.
// Large pictures get their own texture.
std::shared_ptr<DynamicAtlas::Place> DynamicAtlas::Add(int width, int height) {
    auto place = std::make_shared<Place>();
    if (width > largest || height > largest) {
        place->texture = std::make_shared<Texture>(width, height);
        return place;
    }
    if (AddToAny(width, height, *place)) return place;
    if (makeRoom && !pages.empty()) makeRoom();   // deletes pictures that aren't used any more
    if (AddToAny(width, height, *place)) return place;
    pages.push_back({.texture = std::make_shared<Texture>(pageSize, pageSize)});
    AddToAny(width, height, *place);
    return place;
}

// Reserves space on the first page that has enough of it. Returns false if all pages are full.
bool DynamicAtlas::AddToAny(int width, int height, Place& place) {
    for (std::size_t i = 0; i < pages.size(); ++i) {
        if (!AddTo(pages[i], width, height, place)) continue;
        place.page = static_cast<int>(i);
        place.texture = pages[i].texture;
        place.width = width;   // for Remove(), which needs no height, because free space is as high as its shelf
        return true;
    }
    return false;
}

// Reserves space for a picture on a page, and returns false if there isn't enough. Pages are divided into shelves, which hold
// pictures of similar height side by side. Uses the lowest shelf that fits, or adds a new one. Add() makes sure that the picture is
// smaller than a page.
bool DynamicAtlas::AddTo(Page& page, int width, int height, Place& place) {
    Shelf* best = nullptr;
    for (Shelf& shelf : page.shelves) {
        // To save space, a picture only goes to a shelf that is at most 1.5 times as high, unless the shelf is empty.
        const bool isFitting = shelf.height >= height && (shelf.height <= height * 3 / 2 || shelf.IsEmpty());
        if (!isFitting || (best && best->height <= shelf.height)) continue;
        if (std::ranges::any_of(shelf.gaps, [&](const Gap& gap) { return gap.width >= width; })) best = &shelf;
    }
    const int newHeight = (height + 7) / 8 * 8;   // the next multiple of 8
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

// Frees the space of a picture that was deleted, and joins it with free space beside it.
void DynamicAtlas::Remove(const Place& place) {
    Page& page = pages[place.page];
    auto& gaps = page.shelves[place.shelf].gaps;
    const auto nextGap = std::ranges::find_if(gaps, [&](const Gap& gap) { return gap.x > place.x; });
    const auto newGap = gaps.insert(nextGap, {place.x, place.width});
    const auto joinWithNext = [&](auto left) {
        if (left + 1 == gaps.end() || left->x + left->width != (left + 1)->x) return;
        left->width += (left + 1)->width;
        gaps.erase(left + 1);
    };
    joinWithNext(newGap);
    if (newGap != gaps.begin()) joinWithNext(newGap - 1);
    if (std::ranges::all_of(page.shelves, &Shelf::IsEmpty)) {
        // Frees the old texture. The new texture takes no memory until it is drawn.
        page = {.texture = std::make_shared<Texture>(pageSize, pageSize)};
    }
}

DynamicAtlas::Place::~Place() {
    if (page >= 0) Get().Remove(*this);
}

}  // namespace Engine
