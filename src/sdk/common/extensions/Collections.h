#pragma once

#include <stdexcept>
#include <vector>

namespace Vantor::CommonSdk {

// Copies the entries of `other` into `target`. If both have the same key, the value of `other` replaces the old one.
template <class Map>
void Merge(Map& target, const Map& other) {
    for (auto& [key, value] : other) target.insert_or_assign(key, value);
}
// Copies the entries of `other` into `target`. If both have the same key, `resolve` combines their values.
template <class Map, class Resolve>
void Merge(Map& target, const Map& other, Resolve resolve) {
    for (auto& [key, value] : other) {
        const auto [entry, isNew] = target.emplace(key, value);
        if (!isNew) entry->second = resolve(entry->second, value);
    }
}

// Splits `values` into chunks of `chunkSize`. The last chunk can be shorter.
template <class T>
std::vector<std::vector<T>> Partition(const std::vector<T>& values, int chunkSize) {
    if (chunkSize < 1) throw std::invalid_argument("chunkSize must be at least 1");
    std::vector<std::vector<T>> chunks;
    for (auto& value : values) {
        if (chunks.empty() || std::ssize(chunks.back()) == chunkSize) chunks.emplace_back();
        chunks.back().push_back(value);
    }
    return chunks;
}

}  // namespace Vantor::CommonSdk
