#pragma once

#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/Layout.h"
#include "game/popups/profile/ClubBadge.h"
#include "game/social/ClubPopups.h"
#include "game/social/popups/ClubPopup.h"

namespace Corvex::Zuzivaz {

class PopupClubBadgeSelection;

class BadgeSelectionItem : public Engine::Component {
public:
    void Init(const Engine::SpriteRef& picture, int badgeId, PopupClubBadgeSelection& popup);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Image> badgeImage;
    Engine::Handle<Engine::Button> selectButton;
};

// Shows all badges that a club can have. The change button passes the selected badge to the form.
class PopupClubBadgeSelection : public ClubPopup {
public:
    void SelectBadge(int badgeId);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDisable() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    static constexpr int AmountOfColumns = 4;

    void FitCells();
    void OnChangeButtonClicked();

    Engine::Handle<ClubBadge> clubBadge;   // the selected badge
    Engine::Handle<BadgeSelectionItem> badgeTemplate;
    Engine::Handle<Engine::Transform> badgeArea;
    Engine::Handle<Engine::GridLayout> badgesGrid;
    Engine::Handle<Engine::Button> changeButton;
    std::vector<Engine::Handle<BadgeSelectionItem>> generatedBadges;
    std::shared_ptr<ClubBadgeSelectionData> data;
    int selectedBadgeId = 0;
};

}  // namespace Corvex::Zuzivaz
