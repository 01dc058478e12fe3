#pragma once

#include <algorithm>
#include <vector>

namespace Corvex {

// What shows on the map or in a level how an offer or a micro event stands.
class IUpdatableContent {
public:
    virtual ~IUpdatableContent() = default;
    virtual bool IsActivated() const = 0;              // whether it shows anything now
    virtual void RefreshContent(bool forced) = 0;      // out of view, too, if forced
    virtual void UpdateContent() = 0;
};

// All that there is for one kind of item, CorvexOffer or MicroEvent. Each adds itself when it is created and removes itself
// when it is destroyed; whoever changes an item refreshes all of its kind.
template <class TConfig>
class UpdatableContents {
public:
    static void Add(IUpdatableContent& content) { contents.push_back(&content); }
    static void Remove(IUpdatableContent& content) { std::erase(contents, &content); }

    static void RefreshAll() {
        for (IUpdatableContent* content : std::vector(contents)) content->RefreshContent(true);
    }
    static void UpdateAll() {
        for (IUpdatableContent* content : std::vector(contents)) content->UpdateContent();
    }
    template <class T>
    static T* Find() {   // the first that is one
        for (IUpdatableContent* content : contents) {
            if (T* found = dynamic_cast<T*>(content)) return found;
        }
        return nullptr;
    }

private:
    static inline std::vector<IUpdatableContent*> contents;
};

}  // namespace Corvex
