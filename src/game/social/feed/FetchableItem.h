#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/social/feed/Fetchable.h"

namespace Corvex::Zuzivaz {

// Shows an entry of the club's feed. When the feed is rebuilt, each item gets the latest record with the same ID.
class FetchableItem : public Engine::Component {
public:
    virtual void SetFetchableData(const Fetchable& fetchable) = 0;

    CommandLibrary::CommandEnumerator ShowItemAdded();   // plays an animation
    std::optional<bool> finishedShowAnimation;           // false until the animation has ended; empty if there is none
};

template <class Record>
class FetchableItemOf : public FetchableItem {
public:
    void SetFetchableData(const Fetchable& fetchable) final {
        if (auto newRecord = fetchable.As<Record>()) Show(*(record = std::move(newRecord)));
    }

protected:
    virtual void Show(Record& newRecord) = 0;

    std::shared_ptr<Record> record;
};

// Moves a part of an item to the left or right edge of the feed. Items from the player themselves use the right edge.
void PlaceOnSide(Engine::Transform& part, bool isRight, float inset);

}  // namespace Corvex::Zuzivaz
