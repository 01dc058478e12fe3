#pragma once

#include <stdexcept>
#include <vector>

namespace Vantor::CommonSdk {

// Brings the entries of another map into this one. Where both have a key, the other's value counts, or what is made of both.
template <class Map>
void Merge(Map& me, const Map& other) {
    for (auto& [key, value] : other) me.insert_or_assign(key, value);
}
template <class Map, class Resolve>
void Merge(Map& me, const Map& other, Resolve resolve) {
    for (auto& [key, value] : other) {
        const auto [place, isNew] = me.emplace(key, value);
        if (!isNew) place->second = resolve(place->second, value);
    }
}

// In pieces of that size; the last one may be shorter.
template <class T>
std::vector<std::vector<T>> Partition(const std::vector<T>& values, int chunkSize) {
    if (chunkSize < 1) throw std::invalid_argument("a chunk needs at least one element");
    std::vector<std::vector<T>> chunks;
    for (auto& value : values) {
        if (chunks.empty() || std::ssize(chunks.back()) == chunkSize) chunks.emplace_back();
        chunks.back().push_back(value);
    }
    return chunks;
}

}  // namespace Vantor::CommonSdk
