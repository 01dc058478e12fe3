#pragma once

#include <vector>

#include "game/backend/records/HallOfFameEntry.h"
#include "game/tournaments/eoc/EOCRows.h"
#include "game/widgets/scroll/ItemList.h"

namespace Corvex::Zuzivaz {

// Who has won a week behind the last city, and when.
class HallOfFameUserItem : public UserItem<RankingUserProfile> {
public:
    void SetHallOfFameEntry(const HallOfFameEntry& entry);
    bool RefreshUserProfile() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Text> dateText;
    Engine::Handle<ClubLine> club;
    Engine::Handle<Engine::Button> seeProfileButton;
    HallOfFameEntry hallOfFameEntry;
};

// The winners of all weeks, the latest first. Those of the last opening stay until the backend answers.
class PopupHallOfFame : public PopupEOC {
public:
    float GetBgAlpha() const override { return 0.6f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void RebuildHallOfFame(std::vector<HallOfFameEntry> entries);

    Engine::Handle<UI::ScrollView> rankingScrollView;
    Engine::Handle<HallOfFameUserItem> rowTemplate;
    Engine::Handle<Engine::SceneObject> loadingSpinnerGO, noInternetGO;
    UI::ScrollView::Rows<HallOfFameUserItem> currentHallOfFameUsers;
};

}  // namespace Corvex::Zuzivaz
