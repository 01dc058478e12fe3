#pragma once

#include <cstdint>
#include <string>

#include "game/backend/LambdaCallbacks.h"
#include "game/social/tabs/ClubTabsGroup.h"
#include "game/state/events/ClubSettings.h"

namespace Corvex {

namespace Zuzivaz {

// The club's screen: its tabs, which follow whether the player is in a club. It also shows whatever goes wrong with clubs,
// on every screen: that is what the static functions are for.
class ClubPage : public Engine::Component {
public:
    void Open();    // a visit begins: the feed is sorted anew, and what is over leaves it
    void Close();
    void FetchUpdatedData();

    static bool CanUseClubs();

    static void HandleClubsApiError(const ComposedErrorCode& failure);

    // When the maintenance of clubs ends, as the player reads it; empty if that is unknown or over.
    static std::string GetMaintenanceEnd();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void OnClubInfoUpdated();
    void ShowJoinDialog(ClubSettings::JoinDialog& dialog);

    Engine::Handle<ClubTabsGroup> tabsGroup;
};

}  // namespace Zuzivaz
}  // namespace Corvex
