#pragma once

#include <cstdint>
#include <string>

#include "game/backend/LambdaCallbacks.h"
#include "game/social/tabs/ClubTabsGroup.h"
#include "game/state/events/ClubSettings.h"

namespace Corvex {

namespace Zuzivaz {

// The screen for clubs. Its tabs depend on whether the player is in a club. The static functions are also used by other
// screens, for example to show errors about clubs.
class ClubPage : public Engine::Component {
public:
    void Open();    // shows the tabs, sorts the feed again, and removes completed requests
    void Close();
    void FetchUpdatedData();

    static bool CanUseClubs();

    static void HandleClubsApiError(const ComposedErrorCode& failure);

    // Returns the date at which the maintenance of clubs ends, as rich text. It is empty if the date is unknown or has passed.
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
