#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Corvex {

// Finds records of a list by their ID. Call FillLookup() again if the list has been moved or changed.
template <class T>
class LazyLookup {
public:
    // If `onlyOnce` is true, does nothing if the lookup has been filled before. If several records have the same ID, the last
    // one is used.
    void FillLookup(const std::vector<T>& source, bool onlyOnce);

    const T* Find(std::string_view id) const {
        const auto found = lookup.find(id);
        return found != lookup.end() ? found->second : nullptr;
    }

private:
    std::unordered_map<std::string_view, const T*> lookup;
    bool isFilled = false;
};

// Prepares the search for records by their ID, which is much faster than searching the list.
template <class T>
void LazyLookup<T>::FillLookup(const std::vector<T>& source, bool onlyOnce) {
    if (onlyOnce && isFilled) return;
    isFilled = true;
    lookup.clear();   // the keys are views of IDs in the old records
    for (const T& record : source) lookup.insert_or_assign(record.id, &record);
}

}  // namespace Corvex
