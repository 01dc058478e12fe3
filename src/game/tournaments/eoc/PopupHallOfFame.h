#pragma once

#include <vector>

#include "game/backend/records/HallOfFameEntry.h"
#include "game/tournaments/eoc/EOCRows.h"
#include "game/widgets/scroll/ItemList.h"

namespace Corvex::Zuzivaz {

// The winner of a weekly end-of-content tournament, with the date.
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

// Lists the winners of all weekly end-of-content tournaments, latest first. Shows the list from
// the last opening until the server responds.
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
