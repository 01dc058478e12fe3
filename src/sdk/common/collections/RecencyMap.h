#pragma once

#include <list>
#include <unordered_map>
#include <utility>

namespace Vantor::CommonSdk {

// A map whose entries are sorted by the time when they were last put, oldest first.
template <class Key, class Value>
class RecencyMap {
public:
    void Put(const Key& key, Value value) {
        Remove(key);
        order.emplace_back(key, std::move(value));
        places.emplace(key, std::prev(order.end()));
    }
    Value* Find(const Key& key) {
        const auto found = places.find(key);
        return found == places.end() ? nullptr : &found->second->second;
    }
    bool Remove(const Key& key) {   // returns false if there is no such key
        const auto found = places.find(key);
        if (found == places.end()) return false;
        order.erase(found->second);
        places.erase(found);
        return true;
    }
    void Clear() {
        places.clear();
        order.clear();
    }

    int GetCount() const { return static_cast<int>(order.size()); }
    const std::pair<Key, Value>& GetOldest() const { return order.front(); }
    auto begin() const { return order.begin(); }
    auto end() const { return order.end(); }

private:
    using Order = std::list<std::pair<Key, Value>>;
    Order order;
    std::unordered_map<Key, typename Order::iterator> places;
};

}  // namespace Vantor::CommonSdk
