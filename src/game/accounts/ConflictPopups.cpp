#include "game/accounts/ConflictPopups.h"

#include "engine/scene/ComponentTypes.h"
#include "game/accounts/popups/PopupProgressSelection.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/messages/PopupVersionUpdate.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/LeaderboardBehaviour.h"

namespace Corvex {

using Popup::OpenFlags;
using Popup::PopupManager;

REGISTER_COMPONENT(ConflictPopups)

namespace {

// Asks which progress the player wants to keep, as soon as they aren't busy. Updates the progress of this device before that,
// because the player may have continued to play since the conflict was found.
CommandLibrary::CommandEnumerator AskWhenFree(Zuzivaz::ProgressSelectPuData data) {
    const auto tournaments = DataFramework::Get<LeaderboardBehaviour>();
    ProgressData& local = data.choice.local;
    local.maxWorld = GetPlayer().GetProgress().GetMaxWorld();
    local.maxLevel = GetPlayer().GetProgress().GetMaxLevel();
    local.gold = GetPlayer().GetConsumables().GetGold();
    local.blueStars = tournaments->GetTournament(TournamentTypes::UserBlueStar).GetLocalScore();
    PopupManager& popups = PopupManager::GetInstance();
    if (!(co_yield popups.ShowIfFree<Zuzivaz::PopupProgressSelection>(data))) popups.EnqueueUiBlockingCommands(AskWhenFree(data));
}

}  // namespace

class ConflictPopups::Dialogs : public ConflictDialogs {
    CommandLibrary::Token ShowSpinner() override { return PopupManager::GetInstance().ShowSpinner(); }
    void ShowMessage(const std::string& header, const std::string& text) override;
    void AskYesNo(const std::string& headerKey, const std::string& text,
                  std::function<void(bool yes)> answered) override;
    void ShowVersionUpdate() override;   // opens a popup that can't be closed
    void AskForProgress(const ProgressSelectData& data, bool atOnce) override;
};

void ConflictPopups::OnCreate() {
    GetPlayer().GetCloudSync().dialogs = std::make_unique<Dialogs>();
}

void ConflictPopups::Dialogs::ShowMessage(const std::string& header, const std::string& text) {
    Zuzivaz::MessageData data;
    data.uniqueHeader = header;
    data.uniqueMessage = text;
    PopupManager::GetInstance().ShowPopupSafe<Zuzivaz::PopupMessage>(data);
}

void ConflictPopups::Dialogs::AskYesNo(const std::string& headerKey, const std::string& text,
                                       std::function<void(bool)> answered) {
    Zuzivaz::YesNoData data;
    data.locaIdHeader = headerKey;
    data.localizedOverrideText = text;
    Zuzivaz::Ask(data, std::move(answered), {}, true);
}

void ConflictPopups::Dialogs::ShowVersionUpdate() {
    const Zuzivaz::VersionUpdateData data(GameConfigLoader::VersionStatus::Deprecated);
    PopupManager::GetInstance().ShowPU<Zuzivaz::PopupVersionUpdate>(OpenFlags::IsUnclearable, data);
}

// If `atOnce` is true, asks immediately. Otherwise waits until the player isn't busy on the map.
void ConflictPopups::Dialogs::AskForProgress(const ProgressSelectData& choice, bool atOnce) {
    Zuzivaz::ProgressSelectPuData data;
    data.choice = choice;
    PopupManager& popups = PopupManager::GetInstance();
    if (atOnce) {
        popups.ShowPopupSafe<Zuzivaz::PopupProgressSelection>(std::move(data));
    } else {
        popups.EnqueueUiBlockingCommands(AskWhenFree(std::move(data)));
    }
}

}  // namespace Corvex
