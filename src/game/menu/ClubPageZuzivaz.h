#pragma once

#include "engine/ui/Button.h"
#include "game/menu/UIPageBase.h"
#include "game/social/ClubPage.h"

namespace Corvex {

// The page for clubs. It shows the player's club, an invitation to join one, or a notice if clubs aren't available.
class ClubPageZuzivaz : public UIPageBase {
public:
    void RefreshView();
    void OnGoToClubsButtonClicked();

    void OnScreenScrolledIn() override;
    void OnScreenScrolledOut() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    void OnClubInfoUpdated();
    void OnConfigurationEnded();
    void Show(const Engine::Handle<Engine::CanvasGroup>& panel);
    void ShowClub();
    void ShowInvitation();
    void ShowJoinButtonOrMinLevel();   // players can join a club when they have reached a certain level
    void ShowNotice(const std::string& header, const std::string& message);

    Engine::Handle<Zuzivaz::ClubPage> clubPage;
    Engine::Handle<Engine::CanvasGroup> clubPageCG, joinPageCG, errorPageCG;
    Engine::Handle<Engine::Button> joinPageButton;
    Engine::Handle<Engine::Text> joinPageMinLevelText, errorPageHeaderText, errorPageMessageText;
    Engine::Handle<Engine::SceneObject> joinPageRegularBoniGO, joinPageFallSpecialBoniGO;
    bool isInView = false;
};

}  // namespace Corvex
