#pragma once

#include <stdexcept>
#include <utility>
#include <vector>

#include "engine/scene/Fields.h"

namespace Corvex {

// A small dictionary that can be a field of a template. In the template, it consists of a list of keys and a
// list of values. Keeps the order of its entries.
template <class K, class V>
class SerializableDictionary {
public:
    V* Find(const K& key) {
        const auto found = std::ranges::find(entries, key, &Entry::first);
        return found == entries.end() ? nullptr : &found->second;
    }
    V& operator[](const K& key) {
        V* found = Find(key);
        return found ? *found : entries.emplace_back(key, V()).second;
    }

    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }

    // Replaces all entries. The first value belongs to the first key, and so on.
    void Set(const std::vector<K>& keys, const std::vector<V>& values) {
        entries.clear();
        if (keys.size() != values.size()) {
            throw std::invalid_argument(
                fmt::format("there are {} keys and {} values after deserialization. Make sure that both key and value "
                            "types are serializable.", keys.size(), values.size()));
        }
        for (std::size_t i = 0; i < keys.size(); ++i) {
            if (Find(keys[i])) throw std::invalid_argument("the dictionary contains a key twice");
            entries.emplace_back(keys[i], values[i]);
        }
    }

private:
    using Entry = std::pair<K, V>;

    std::vector<Entry> entries;
};

}  // namespace Corvex

template <class K, class V>
struct Engine::FieldText<Corvex::SerializableDictionary<K, V>> {
    // Reads the dictionary from a template, where it consists of the lists `keys` and `values`. Returns false on errors.
    static bool Read(const FieldSource& source, Corvex::SerializableDictionary<K, V>& dictionary) {
        std::vector<K> keys;
        std::vector<V> values;
        FieldSource list;
        if (!source.Get("keys", list) || !FieldText<std::vector<K>>::Read(list, keys)) return false;
        if (!source.Get("values", list) || !FieldText<std::vector<V>>::Read(list, values)) return false;
        dictionary.Set(keys, values);
        return true;
    }
};
