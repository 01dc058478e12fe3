#include "game/accounts/popups/PopupProgressSelection.h"

#include <tuple>

#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/state/ports/ITournaments.h"

namespace Corvex::Zuzivaz {

using Popup::OpenFlags;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupProgressSelection)

namespace {

bool IsTournamentRunning() {
    const ITournament& tournament = DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserBlueStar);
    const auto now = Engine::Clock::GetUtc();
    // Don't use the tournament's state, because it isn't updated before the map opens.
    return tournament.HasData() && tournament.GetStartDate() <= now && now < tournament.GetEndDate();
}

int GetLevelNumber(const ProgressData& side) {
    const auto& configuration = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    return configuration->GetAbsoluteLevelIndex({side.maxWorld, side.maxLevel}) + 1;
}

std::string DescribeSide(const ProgressData& side) {
    std::string text = Translate("pu_progress_other_description", GetLevelNumber(side), side.gold);
    if (IsTournamentRunning()) text += '\n' + Translate("pu_progress_tournament", side.blueStars);
    if (!side.clubName.empty()) text += '\n' + Translate("pu_progress_club", Engine::Text::Escape(side.clubName));
    return text;
}

}  // namespace

void PopupProgressSelection::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, localText, otherText, localButton, otherButton);
}

void PopupProgressSelection::OnCreate() {
    PopupBase::OnCreate();
    localButton->clicked.Add(this, &PopupProgressSelection::OnLocal);
    otherButton->clicked.Add(this, &PopupProgressSelection::OnCloud);
}

void PopupProgressSelection::UpdatePopup(const PopupData& newData) {
    data = Expect<ProgressSelectPuData>(newData);
    if (!data) return;
    localText->SetText(DescribeSide(data->choice.local));
    otherText->SetText(DescribeSide(data->choice.cloud));
}

void PopupProgressSelection::OnDisable() {
    data = nullptr;
    PopupBase::OnDisable();
}

PopupProgressSelection::Data PopupProgressSelection::TakeData() {
    if (!data) return nullptr;
    ClosePU();
    return std::exchange(data, nullptr);
}

void PopupProgressSelection::OnLocal() {
    const Data chosen = TakeData();
    if (!chosen) return;
    const ProgressData &local = chosen->choice.local, &cloud = chosen->choice.cloud;
    const int level = GetLevelNumber(local);
    const bool isTournament = IsTournamentRunning();
    const auto rank = [=](const ProgressData& side) {
        return std::tuple(GetLevelNumber(side), side.gold, isTournament ? side.blueStars : 0);
    };
    if (rank(local) >= rank(cloud)) return SelectLocal(chosen);
    Confirm(chosen, "pu_progress_ynHeaderLocal",
            isTournament ? Translate("pu_progress_takeLocalTournament", level, local.gold, local.blueStars)
                         : Translate("pu_progress_takeLocal", level, local.gold),
            SelectLocal);
}

void PopupProgressSelection::OnCloud() {
    const Data chosen = TakeData();
    if (!chosen) return;
    const auto rank = [](const ProgressData& side) { return std::pair(GetLevelNumber(side), side.gold); };
    const ProgressData& cloud = chosen->choice.cloud;
    if (rank(cloud) >= rank(chosen->choice.local)) return SelectOther(chosen);
    Confirm(chosen, "pu_progress_ynHeaderCloud",
            Translate("pu_progress_takeCloud", GetLevelNumber(cloud), cloud.gold), SelectOther);
}

void PopupProgressSelection::Confirm(const Data& data, const char* header, std::string text,
                                     void (*select)(const Data& data)) {
    // Don't use Ask() here, because it also answers "no" if another popup replaces the question.
    YesNoData question;
    question.locaIdHeader = header;
    question.localizedOverrideText = std::move(text);
    question.onOption1 = [=] { select(data); };
    question.onOption2 = [data] { PopupManager::GetInstance().ShowPU<PopupProgressSelection>(OpenFlags::None, *data); };
    question.closeAfterChoosing = true;
    PopupManager::GetInstance().ShowPU<PopupYesNo>(OpenFlags::None, question);
}

void PopupProgressSelection::SelectLocal(const Data& data) {
    if (data->onClose) data->onClose();
    if (data->choice.onLocal) data->choice.onLocal();
}

void PopupProgressSelection::SelectOther(const Data& data) {
    if (DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() != "TitleScene") {
        // Discard the queued commands. They were made for the current progress, which is about to be replaced.
        PopupManager::GetInstance().FlushUiBlockingCommands();
    }
    if (data->onClose) data->onClose();
    if (data->choice.onCloud) data->choice.onCloud();
}

}  // namespace Corvex::Zuzivaz
