#pragma once

#include <algorithm>
#include <map>
#include <memory>
#include <vector>

#include "sdk/common/Event.h"

namespace Vantor::CommonSdk {

class IChangedEvent {
public:
    virtual ~IChangedEvent() = default;
    Event<> changed;
};

// The base of collections that tell when they change, or when one of their elements does: a tree of them tells at its root.
// Elements that can tell are held by pointers. A replaced one is still listened to, a removed one no more.
template <class T>
class ChangeTrackingCollection : public IChangedEvent {
public:
    ChangeTrackingCollection() = default;
    ~ChangeTrackingCollection() override {   // elements may live on
        for (auto& [element, token] : listening) element->changed.Remove(token);
    }
    ChangeTrackingCollection(const ChangeTrackingCollection&) = delete;
    ChangeTrackingCollection& operator=(const ChangeTrackingCollection&) = delete;

protected:
    void Listen(const T& element) {
        if constexpr (canTell) {
            if (element) listening.emplace_back(element, element->changed.Add([this] { changed(); }));
        }
    }
    void StopListening(const T& element) {   // once, if it is in here several times
        if constexpr (canTell) {
            const auto found = std::ranges::find(listening, element, &Listening::first);
            if (found == listening.end()) return;
            found->first->changed.Remove(found->second);
            listening.erase(found);
        }
    }

private:
    static constexpr bool canTell = std::is_convertible_v<T, std::shared_ptr<IChangedEvent>>;
    using Listening = std::pair<std::shared_ptr<IChangedEvent>, Event<>::Token>;
    std::vector<Listening> listening;
};

template <class T>
class ChangeTrackingList : public ChangeTrackingCollection<T> {
public:
    ChangeTrackingList() = default;
    explicit ChangeTrackingList(std::vector<T> given) : items(std::move(given)) {
        for (auto& item : items) this->Listen(item);
    }

    const std::vector<T>& Get() const { return items; }

    void Add(T item) { Insert(items.size(), std::move(item)); }
    void Insert(std::size_t index, T item) {
        items.insert(items.begin() + static_cast<std::ptrdiff_t>(CheckIndex(index, items.size())), item);
        this->Listen(item);
        this->changed();
    }
    void Set(std::size_t index, T item) {
        items.at(index) = item;
        this->Listen(item);
        this->changed();
    }
    void RemoveAt(std::size_t index) {
        const T item = items.at(index);
        items.erase(items.begin() + static_cast<std::ptrdiff_t>(index));
        this->StopListening(item);
        this->changed();
    }
    bool Remove(const T& item) {   // tells a change also when there is none
        const auto found = std::ranges::find(items, item);
        const bool isThere = found != items.end();
        if (isThere) items.erase(found);
        this->StopListening(item);
        this->changed();
        return isThere;
    }
    void Clear() {
        for (auto& item : items) this->StopListening(item);
        items.clear();
        this->changed();
    }

private:
    static std::size_t CheckIndex(std::size_t index, std::size_t highest) {
        if (index > highest) throw std::out_of_range("no such place in the list");
        return index;
    }

    std::vector<T> items;
};

template <class Key, class T>
class ChangeTrackingDictionary : public ChangeTrackingCollection<T> {
public:
    ChangeTrackingDictionary() = default;
    explicit ChangeTrackingDictionary(std::map<Key, T> given) : entries(std::move(given)) {
        for (auto& [key, value] : entries) this->Listen(value);
    }

    const std::map<Key, T>& Get() const { return entries; }

    void Add(const Key& key, T value) {   // a new one
        if (!entries.emplace(key, value).second) throw std::invalid_argument("the key is there already");
        this->Listen(value);
        this->changed();
    }
    void Set(const Key& key, T value) {
        entries[key] = value;
        this->Listen(value);
        this->changed();
    }
    bool Remove(const Key& key) {
        const auto entry = entries.extract(key);
        if (!entry) return false;
        this->StopListening(entry.mapped());
        this->changed();
        return true;
    }
    void Clear() {
        for (auto& [key, value] : entries) this->StopListening(value);
        entries.clear();
        this->changed();
    }

private:
    std::map<Key, T> entries;
};

}  // namespace Vantor::CommonSdk
