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

// A famous building of the city. It lies asleep until the player has the stars for it and claims it; then it appears.
class Landmark : public Engine::Component {
public:
    void Init(int newWorldIndex, int newLandmarkIndex);

    bool IsClaimable() const;                          // the stars are there
    bool IsClaimed() const;
    int GetStarsNeeded() const;                        // as the city is now
    Engine::SpriteRef GetPicture() const { return unclaimedSpriteRenderer->GetSprite(); }
    std::optional<Bundle> FindGift() const;            // none while the configuration lacks it

    void SetInTransition(bool isAppearing);            // it sleeps on, although it is claimed already
    CommandLibrary::CommandEnumerator GetShowLandmardEffectCommands();

    bool CanBeSelfie() const;                          // the phone has a camera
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

    Engine::Handle<Engine::SceneObject> unclaimedGO;                // covers the finished building
    Engine::Handle<Engine::SpriteRenderer> unclaimedSpriteRenderer;   // for the moment in which it begins to appear
    Engine::Handle<Engine::SpriteRenderer> teleportShader, reflectShader;
    Engine::Handle<Engine::Button> selfieButton;

    std::optional<int> worldIndex, landmarkIndex;
    bool inTransition = false;
};

}  // namespace Corvex
