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

int GetLevelNumber(const ProgressData& progress) {
    const auto& configuration = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    return configuration->GetAbsoluteLevelIndex({progress.maxWorld, progress.maxLevel}) + 1;
}

// Returns what the player needs in order to choose between the progress of this device and that from the cloud. Blue stars are the
// player's score in the current tournament.
std::string DescribeProgress(const ProgressData& progress) {
    std::string text = Translate("pu_progress_other_description", GetLevelNumber(progress), progress.gold);
    if (IsTournamentRunning()) text += '\n' + Translate("pu_progress_tournament", progress.blueStars);
    if (!progress.clubName.empty()) text += '\n' + Translate("pu_progress_club", Engine::Text::Escape(progress.clubName));
    return text;
}

}  // namespace

void PopupProgressSelection::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, localText, otherText, localButton, otherButton);
}

void PopupProgressSelection::OnCreate() {
    PopupBase::OnCreate();
    localButton->clicked.Add(this, &PopupProgressSelection::OnLocal);
    otherButton->clicked.Add(this, &PopupProgressSelection::OnCloud);
}

void PopupProgressSelection::UpdatePopup(const PopupData& newData) {
    data = Expect<ProgressSelectPuData>(newData);
    if (!data) return;
    localText->SetText(DescribeProgress(data->choice.local));
    otherText->SetText(DescribeProgress(data->choice.cloud));
}

void PopupProgressSelection::OnDisable() {
    data = nullptr;
    PopupBase::OnDisable();
}

PopupProgressSelection::Data PopupProgressSelection::CloseAndTakeData() {
    if (!data) return nullptr;
    ClosePopup();
    return std::exchange(data, nullptr);
}

// Called when the player wants to keep the progress of this device. If it is lower than that from the cloud, asks them to confirm.
void PopupProgressSelection::OnLocal() {
    const Data chosen = CloseAndTakeData();
    if (!chosen) return;
    const ProgressData &local = chosen->choice.local, &cloud = chosen->choice.cloud;
    const int level = GetLevelNumber(local);
    const bool isTournament = IsTournamentRunning();
    const auto getRank = [=](const ProgressData& progress) {   // the level decides, then the gold, then the blue stars
        return std::tuple(GetLevelNumber(progress), progress.gold, isTournament ? progress.blueStars : 0);
    };
    const bool isLower = getRank(local) < getRank(cloud);
    if (!isLower) return KeepLocal(chosen);
    AskToConfirm(chosen, "pu_progress_ynHeaderLocal",
                 isTournament ? Translate("pu_progress_takeLocalTournament", level, local.gold, local.blueStars)
                              : Translate("pu_progress_takeLocal", level, local.gold),
                 KeepLocal);
}

// Called when the player wants to keep the progress from the cloud. If it is lower than that of this device, asks them to confirm.
// Only the level and the gold count for that.
void PopupProgressSelection::OnCloud() {
    const Data chosen = CloseAndTakeData();
    if (!chosen) return;
    const ProgressData &local = chosen->choice.local, &cloud = chosen->choice.cloud;
    const auto getRank = [](const ProgressData& progress) { return std::pair(GetLevelNumber(progress), progress.gold); };
    const bool isLower = getRank(cloud) < getRank(local);
    if (!isLower) return KeepCloud(chosen);
    AskToConfirm(chosen, "pu_progress_ynHeaderCloud",
                 Translate("pu_progress_takeCloud", GetLevelNumber(cloud), cloud.gold), KeepCloud);
}

// Asks whether the player really wants to lose the higher progress. If not, they can choose again.
void PopupProgressSelection::AskToConfirm(const Data& data, const char* header, std::string text,
                                          void (*onConfirmed)(const Data& data)) {
    // Don't use Ask() here, because it also answers "no" if another popup replaces the question.
    YesNoData question;
    question.locaIdHeader = header;
    question.localizedOverrideText = std::move(text);
    question.onOption1 = [=] { onConfirmed(data); };
    question.onOption2 = [data] { PopupManager::GetInstance().ShowPopup<PopupProgressSelection>(OpenFlags::None, *data); };
    question.closeAfterChoosing = true;
    PopupManager::GetInstance().ShowPopup<PopupYesNo>(OpenFlags::None, question);
}

void PopupProgressSelection::KeepLocal(const Data& data) {
    if (data->onClose) data->onClose();
    if (data->choice.onLocal) data->choice.onLocal();
}

// Replaces the progress of this device with that from the cloud.
void PopupProgressSelection::KeepCloud(const Data& data) {
    if (DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() != "TitleScene") {
        // Discard popups and animations that are queued for the map. They were made for the progress that is about to be replaced.
        PopupManager::GetInstance().FlushUiBlockingCommands();
    }
    if (data->onClose) data->onClose();
    if (data->choice.onCloud) data->choice.onCloud();
}

}  // namespace Corvex::Zuzivaz
