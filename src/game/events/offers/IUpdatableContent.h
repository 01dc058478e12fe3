#pragma once

#include <algorithm>
#include <vector>

namespace Corvex {

// An object on the map or in a level that shows the state of an offer or a micro event.
class IUpdatableContent {
public:
    virtual ~IUpdatableContent() = default;
    virtual bool IsActivated() const = 0;   // true if the object shows an offer or micro event now
    virtual void RefreshContent(bool forced) = 0;   // calls UpdateContent() if the object is visible, or if `forced` is true
    virtual void UpdateContent() = 0;
};

// All IUpdatableContent objects for one type of item: CorvexOffer or MicroEvent. Objects call Add() when they are created, and
// Remove() when they are destroyed. Call RefreshAll() or UpdateAll() after you have changed an item.
template <class TConfig>
class UpdatableContents {
public:
    static void Add(IUpdatableContent& content) { contents.push_back(&content); }
    static void Remove(IUpdatableContent& content) { std::erase(contents, &content); }

    static void RefreshAll() {
        for (IUpdatableContent* content : std::vector(contents)) content->RefreshContent(/*forced=*/true);
    }
    static void UpdateAll() {
        for (IUpdatableContent* content : std::vector(contents)) content->UpdateContent();
    }
    template <class T>
    static T* Find() {   // returns the first object of this class, or null
        for (IUpdatableContent* content : contents) {
            if (T* found = dynamic_cast<T*>(content)) return found;
        }
        return nullptr;
    }

private:
    static inline std::vector<IUpdatableContent*> contents;
};

}  // namespace Corvex
