#pragma once

#include <optional>

#include "engine/text/Text.h"
#include "game/backend/records/Profiles.h"
#include "game/content/PlayerImage.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct UserProfilePuData : PopupDataBase {
    std::optional<FacebookUserProfile> userProfile;
    std::optional<int> currentLocation;   // ID of the player's current city
};

// Shows the public profile of a player. Only one profile can be open at a time.
class PopupUserProfile : public PopupBase {
public:
    static bool IsShowing() { return static_cast<bool>(loadingOrOpenProfile); }

    ErrorType CheckOpenConditions(const PopupData& data) override;
    void ReturnToPool() override;
    float GetBgAlpha() const override { return 0.6f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    void LoadTileSetIcon(int tileSetId);

    // The open profile, or null. No other profile can open until this one is closed.
    static inline Engine::Handle<PopupUserProfile> loadingOrOpenProfile;

    Engine::Handle<Engine::Image> tilesetIcon;
    Engine::Handle<UI::PlayerImage> playerImage;
    Engine::Handle<Engine::Text> profileNameText, locationNameText, goldenStarsText, blueStarsText;
    Engine::Handle<Engine::SceneObject> locationGroup;
    int shownTileSetId = 0;
};

}  // namespace Corvex::Zuzivaz
