#pragma once

#include <optional>

#include "engine/graphics/SpriteRenderer.h"
#include "engine/ui/Button.h"
#include "game/config/records/Bundle.h"
#include "game/config/records/ContentContainer.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/settings/Setting.h"

namespace Corvex {

class LandmarkSetting;

// A famous building on a city's map. It is covered until the player has enough stars and claims it.
class Landmark : public Engine::Component {
public:
    void Init(int newWorldIndex, int newLandmarkIndex);

    bool IsClaimable() const;                          // whether the player has enough stars, but hasn't claimed the landmark yet
    bool IsClaimed() const;
    int GetStarsNeeded() const;                        // `INT_MAX` if the configuration lacks the landmark
    Engine::SpriteRef GetPicture() const { return pictureAtStart->GetSprite(); }
    std::optional<Bundle> FindGift() const;            // empty if the configuration lacks the landmark or its gift

    void SetInTransition(bool isAppearing);            // while true, the landmark looks unclaimed
    CommandLibrary::CommandEnumerator ShowAppearance();

    bool CanBeSelfie() const;                          // whether the device has a camera for selfies
    const Engine::Handle<Engine::Button>& GetSelfieButton() const { return selfieButton; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    using Record = ContentContainer::City::Landmark;

    LandmarkSetting& GetSetting() const;
    const Record* FindRecord() const;
    void OnProgressChanged(const SettingTexts&) { Refresh(); }
    void Refresh();

    // The map has several pictures of the building in the same place. The last three are only visible while it appears.
    Engine::Handle<Engine::SceneObject> buildingInMist;   // covers the finished building until it is claimed
    Engine::Handle<Engine::SpriteRenderer> pictureAtStart, appearingBuilding, shiningBuilding;
    Engine::Handle<Engine::Button> selfieButton;

    std::optional<int> worldIndex, landmarkIndex;
    bool inTransition = false;
};

}  // namespace Corvex
