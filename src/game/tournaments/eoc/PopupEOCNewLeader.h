#pragma once

#include "engine/animation/Animator.h"
#include "game/popups/profile/ClubBadge.h"
#include "game/tournaments/eoc/EOCTournament.h"

namespace Corvex::UI {
class PlayerImage;
}

namespace Engine {
class Text;
}

namespace Corvex::Zuzivaz {

struct PopupEOCNewLeaderData : PopupDataBase {
    RankingUserProfile oldLeader, newLeader;
};

// Shows how the player takes the lead of the week from somebody else, or loses it to somebody else.
class PopupEOCNewLeader : public PopupEOC {
public:
    void SetNewLeaderScoreText();   // called at the moment of overtaking

    float GetBgAlpha() const override { return 0.6f; }
    int GetUsedCanvasLayers() const override { return 10; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;
    void UpdatePopup(const PopupData& newData) override;
    void OnCloseAnimationStarted() override;

private:
    Engine::Routine Overtake();

    Engine::Handle<UI::PlayerImage> oldLeaderImage, newLeaderImage;
    Engine::Handle<ClubBadge> oldLeaderClubBadge, newLeaderClubBadge;
    Engine::Handle<Engine::Animator> animator;
    Engine::Handle<Engine::Text> popupTitleText, oldLeaderName, newLeaderName, scoreText;
    Engine::Handle<Engine::Transform> particles;
    std::shared_ptr<PopupEOCNewLeaderData> data;
};

// Sits on the animated object, and forwards the events of its animation to the popup.
class NewLeaderAnimationHelper : public Engine::Component {
public:
    void SetNewLeaderScoreText() { popup->SetNewLeaderScoreText(); }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<PopupEOCNewLeader> popup;
};

}  // namespace Corvex::Zuzivaz
