#pragma once

#include <vector>

#include "game/accounts/profile/ProfileSelectionObject.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// A list of pictures or frames for the player's profile. Unlocked entries come first.
class ProfileSelectionPopup : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

    virtual std::vector<ProfileSelectionData> GetEntries() const = 0;
    virtual int GetSortingKey(const ProfileSelectionData& data) const = 0;   // entries with the highest key come first
    virtual PopupShopReason GetShopReason() const = 0;

    static std::vector<ProfileSelectionData> GetEntriesOf(ProfileSelectionContentType type);

private:
    void Fill();
    void ScrollToNew();
    void AddButton(const ProfileSelectionData& entry);

    Engine::Handle<Engine::Transform> selectionAnchor;
    Engine::Handle<Engine::SceneObject> entryTemplate;
    std::vector<Engine::Handle<ProfileSelectionObject>> shownSelections;
};

class PopupAvatars : public ProfileSelectionPopup {
protected:
    std::vector<ProfileSelectionData> GetEntries() const override;
    int GetSortingKey(const ProfileSelectionData& data) const override;
    PopupShopReason GetShopReason() const override { return PopupShopReason::ProfilePicture; }
};

class PopupFrames : public ProfileSelectionPopup {
protected:
    std::vector<ProfileSelectionData> GetEntries() const override;
    int GetSortingKey(const ProfileSelectionData& data) const override;
    PopupShopReason GetShopReason() const override { return PopupShopReason::ProfileFrame; }
};

}  // namespace Corvex::Zuzivaz
