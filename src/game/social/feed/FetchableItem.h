#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/social/feed/Fetchable.h"

namespace Corvex::Zuzivaz {

// What shows an entry of the club's feed. Each rebuild of the feed gives it the newest record of the same id.
class FetchableItem : public Engine::Component {
public:
    virtual void SetFetchableData(const Fetchable& fetchable) = 0;

    CommandLibrary::CommandEnumerator ShowItemAdded();   // it pops up
    std::optional<bool> finishedShowAnimation;           // none while it was never asked to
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

// Players stand on the left, the player himself on the right.
void PlaceOnSide(Engine::Transform& part, bool isRight, float inset);

}  // namespace Corvex::Zuzivaz
