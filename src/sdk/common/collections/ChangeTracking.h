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

// Base class of collections that raise `changed` when the collection or one of its elements changes. In a tree of such
// collections, the root reports all changes.
//
// Elements that report changes must be held by std::shared_ptr. Set() doesn't stop listening to the element that it replaces.
template <class T>
class ChangeTrackingCollection : public IChangedEvent {
public:
    ChangeTrackingCollection() = default;
    ~ChangeTrackingCollection() override {   // needed because the elements can outlive this collection
        for (auto& [element, token] : listening) element->changed.Remove(token);
    }
    ChangeTrackingCollection(const ChangeTrackingCollection&) = delete;
    ChangeTrackingCollection& operator=(const ChangeTrackingCollection&) = delete;

protected:
    void Listen(const T& element) {
        if constexpr (reportsChanges) {
            if (element) listening.emplace_back(element, element->changed.Add([this] { changed(); }));
        }
    }
    // Stops reporting the changes of an element that leaves the collection. If the element was added several times, removes only
    // one of its listeners.
    void StopListening(const T& element) {
        if constexpr (reportsChanges) {   // other types, such as numbers, have no event
            const auto found = std::ranges::find(listening, element, &Listening::first);
            if (found == listening.end()) return;
            found->first->changed.Remove(found->second);
            listening.erase(found);
        }
    }

private:
    static constexpr bool reportsChanges = std::is_convertible_v<T, std::shared_ptr<IChangedEvent>>;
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
        items.at(index) = item;   // changes of the old item are still reported, see the base class
        this->Listen(item);
        this->changed();
    }
    void RemoveAt(std::size_t index) {
        const T item = items.at(index);
        items.erase(items.begin() + static_cast<std::ptrdiff_t>(index));
        this->StopListening(item);
        this->changed();
    }
    // Removes the first item that equals `item`. Returns false if there is none. Like all functions that change the list, this
    // always raises `changed`, so listeners can be called although the list is still the same.
    bool Remove(const T& item) {
        const auto found = std::ranges::find(items, item);
        const bool isThere = found != items.end();
        this->StopListening(item);   // before erase(), because `item` can be a reference into this list
        if (isThere) items.erase(found);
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
        if (index > highest) throw std::out_of_range("list index " + std::to_string(index) + " is out of range");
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

    void Add(const Key& key, T value) {   // throws if the key already exists
        if (!entries.emplace(key, value).second) throw std::invalid_argument("duplicate key");
        this->Listen(value);
        this->changed();
    }
    void Set(const Key& key, T value) {
        entries[key] = value;   // changes of the old value are still reported, see the base class
        this->Listen(value);
        this->changed();
    }
    // Removes a value. This collection raises the event `changed` when it changes, or when one of its values does. So it also stops
    // listening to the removed value. Returns false if there is no such key.
    bool Remove(const Key& key) {
        const auto removed = entries.extract(key);
        if (!removed) return false;
        this->StopListening(removed.mapped());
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
