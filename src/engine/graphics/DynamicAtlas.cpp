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

// Reserves space for a picture on a page, which is a texture that many pictures share. Returns false if there isn't enough space.
// Pages are divided into shelves, on which pictures of similar height stand side by side, like books.
bool DynamicAtlas::AddTo(Page& page, int width, int height, Place& place) {
    Shelf* shelf = FindShelf(page, width, height);
    const int newHeight = (height + 7) / 8 * 8;   // the next multiple of 8, so that slightly higher pictures also fit
    if (!shelf && page.used + newHeight <= pageSize) {
        const Gap wholeShelf = {.x = 0, .width = pageSize};
        shelf = &page.shelves.emplace_back(Shelf{.y = page.used, .height = newHeight, .gaps = {wholeShelf}});
        page.used += newHeight;
    }
    if (!shelf) return false;

    // The picture takes the left side of the first gap that is wide enough. Add() has made sure that it isn't wider than a page.
    const auto gap = std::ranges::find_if(shelf->gaps, [&](const Gap& each) { return each.width >= width; });
    place.x = gap->x;
    place.y = shelf->y;
    place.shelf = static_cast<int>(shelf - page.shelves.data());
    gap->x += width;
    gap->width -= width;
    if (gap->width == 0) shelf->gaps.erase(gap);
    return true;
}

// Pages are divided into shelves, on which pictures stand side by side. Returns the lowest shelf that has space for a picture, or
// null if there is none.
DynamicAtlas::Shelf* DynamicAtlas::FindShelf(Page& page, int width, int height) {
    Shelf* lowest = nullptr;
    for (Shelf& shelf : page.shelves) {
        // A low picture would waste space on a high shelf. So the shelf may only be 1.5 times as high, unless it is empty.
        const bool hasRightHeight = shelf.height >= height && (shelf.height <= height * 3 / 2 || shelf.IsEmpty());
        const bool isLowerThanOthers = !lowest || shelf.height < lowest->height;
        if (!hasRightHeight || !isLowerThanOthers) continue;
        const bool hasSpace = std::ranges::any_of(shelf.gaps, [&](const Gap& gap) { return gap.width >= width; });
        if (hasSpace) lowest = &shelf;
    }
    return lowest;
}

// Called when a picture was deleted. The pictures of a page stand side by side on shelves, with gaps between them. Adds a gap where
// the picture was, and joins it with the gaps on both sides.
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
        // The page is empty. This frees its texture. The new texture takes no memory until it is drawn.
        page = {.texture = std::make_shared<Texture>(pageSize, pageSize)};
    }
}

DynamicAtlas::Place::~Place() {
    if (page >= 0) Get().Remove(*this);
}

}  // namespace Engine
