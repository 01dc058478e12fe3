#pragma once

#include <string>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/backend/records/Profiles.h"
#include "game/content/PlayerImage.h"
#include "game/foundation/settings/Setting.h"
#include "game/popups/profile/RankBadge.h"

namespace Corvex::Zuzivaz {

// Base class of all list rows that show a player.
class UserItemBase : public Engine::Component {
public:
    // Updates the row. Returns false if the row has been destroyed. The player's own row is updated automatically when
    // they change their profile.
    virtual bool RefreshUserProfile();
    virtual void OnInfoButtonTriggered() {}
    bool IsMine() const { return isMine; }

    static void ShowFacebookProfile(const FacebookUserProfile& profile);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnProfileStored();
    virtual FacebookUserProfile& GetShownProfile() = 0;

    Engine::Handle<UI::PlayerImage> playerImage;
    Engine::Handle<Engine::Text> nameText;
    Engine::Handle<Engine::Text> levelText;              // shows the number of gold stars
    Engine::Handle<Engine::Button> infoButton;
    Engine::Handle<Engine::SceneObject> backgroundGO;   // only visible in the player's own row

private:
    void OnMyProfileChanged(Setting<>&) { RefreshUserProfile(); }

    bool isMine = false;
    bool isListening = false;   // for changes of the player's own profile
};

template <class T>
class UserItem : public UserItemBase {
public:
    virtual void SetUserProfile(const T& profile) {
        userProfile = profile;
        OnProfileStored();
    }
    const T& GetUserProfile() const { return userProfile; }

protected:
    FacebookUserProfile& GetShownProfile() override { return userProfile; }

    T userProfile;
};

// A row that also shows the rank of its player.
template <class T>
class RankedUserItem : public UserItem<T> {
public:
    using UserItem<T>::SetUserProfile;
    virtual void SetUserProfile(const T& profile, int newRankIndex) {   // newRankIndex starts at 0
        rankIndex = newRankIndex;
        SetUserProfile(profile);
    }

    bool RefreshUserProfile() override {
        if (!UserItem<T>::RefreshUserProfile()) return false;   // the row has been destroyed
        rankBadge->SetRank(rankIndex, /*showNegativeRank=*/false);
        return true;
    }

    void Describe(Engine::Fields& fields) override {
        UserItem<T>::Describe(fields);
        LIST_FIELDS(fields, rankBadge);
    }

protected:
    Engine::Handle<RankBadge> rankBadge;
    int rankIndex = 0;
};

}  // namespace Corvex::Zuzivaz
