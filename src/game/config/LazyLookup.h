#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Corvex {

// Finds the records of a list by their id. When the list moves or changes it must be filled anew.
template <class T>
class LazyLookup {
public:
    // A soft fill fills it only once. Of two records with the same id the later one is found.
    void FillLookup(const std::vector<T>& source, bool soft);

    const T* Find(std::string_view id) const {
        const auto found = lookup.find(id);
        return found != lookup.end() ? found->second : nullptr;
    }

private:
    std::unordered_map<std::string_view, const T*> lookup;
    bool isFilled = false;
};

template <class T>
void LazyLookup<T>::FillLookup(const std::vector<T>& source, bool soft) {
    if (soft && isFilled) return;
    isFilled = true;
    lookup.clear();   // its ids lie in the old records
    for (const T& record : source) lookup.insert_or_assign(record.id, &record);
}

}  // namespace Corvex
