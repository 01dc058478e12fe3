#pragma once

#include <optional>
#include <vector>

#include "game/config/records/Bundle.h"
#include "game/foundation/settings/JsonSetting.h"
#include "game/words/GiftType.h"

namespace Corvex {

// Gifts that couldn't be shown when the player earned them, because their event was over, or the game ended. The map shows them
// later.
class LateGifts : public Setting<> {
public:
    struct Gift {
        Bundle goods;
        GiftType type;
        bool countsAsSouvenir = false;   // only for the box of a won level: see WonGifts::CountsAsSouvenir()
    };

    LateGifts();

    void ShowLater(const Bundle& granted, GiftType type);   // for goods that the player already has
    std::optional<Gift> TakeNext();

    // The free gift box of a won level. If the game ends before the player opens it, TakeNext() grants its content.
    void SaveClosedBox(const Gift& content) { closedBox.SetParsedValue(content); }
    bool HasClosedBox() const { return closedBox.IsModified(); }
    std::optional<Gift> OpenClosedBox();   // the caller grants the content
    void GrantClosedBox();                 // the map shows the content later

    void Reset() override;

private:
    std::vector<Gift> gifts;   // not saved
    JsonSetting<Gift> closedBox{"closedBox", {}};
};
extern template class JsonSetting<LateGifts::Gift>;

}  // namespace Corvex
