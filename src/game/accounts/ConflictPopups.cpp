#include "game/accounts/ConflictPopups.h"

#include "engine/scene/ComponentTypes.h"
#include "game/accounts/popups/PopupProgressSelection.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/commands/Commands.h"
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

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::OpenFlags;
using Popup::PopupManager;
using Zuzivaz::YesNoData;

REGISTER_COMPONENT(ConflictPopups)

namespace {

// The question describes the progress on this device. The player may have gone on playing since `data` was made, so updates it.
void UpdateLocalProgress(Zuzivaz::ProgressSelectPuData& data) {
    const auto tournaments = DataFramework::Get<LeaderboardBehaviour>();
    ProgressData& local = data.choice.local;
    local.maxWorld = GetPlayer().GetProgress().GetMaxWorld();
    local.maxLevel = GetPlayer().GetProgress().GetMaxLevel();
    local.gold = GetPlayer().GetConsumables().GetGold();
    local.blueStars = tournaments->GetTournament(TournamentTypes::UserBlueStar).GetLocalScore();
}

// The player's progress on this device differs from their progress in the cloud, for example because they also play on another
// device. Asks them which one they want to keep. If they are busy now, tries again later.
CommandEnumerator AskWhenFree(Zuzivaz::ProgressSelectPuData data) {
    UpdateLocalProgress(data);
    PopupManager& popups = PopupManager::GetInstance();
    const bool wasPlayerFree = co_yield popups.ShowIfFree<Zuzivaz::PopupProgressSelection>(data);
    if (!wasPlayerFree) popups.EnqueueUiBlockingCommands(AskWhenFree(data));
}

// Asks the same while the game is starting, on the title screen. On the map, the player would first get the gift of the day, and
// lose it again if they choose the progress from the cloud. If they are quicker than the backend, they are asked on the map.
CommandEnumerator AskBeforeMapOpens(Zuzivaz::ProgressSelectPuData data) {
    PopupManager& popups = PopupManager::GetInstance();
    co_yield Commands::WaitWhile([&popups] {
        const bool isTitleScreenReady = GetPlayer().GetFinishedStartup() && popups.IsIdle();
        return !popups.GetLevelMap() && !isTitleScreenReady;
    });
    if (popups.GetLevelMap()) {
        popups.EnqueueUiBlockingCommands(AskWhenFree(std::move(data)));
    } else {
        UpdateLocalProgress(data);
        popups.ShowPopupWithoutWaiting<Zuzivaz::PopupProgressSelection>(std::move(data));
    }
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

// Shows a message about the player's saved progress, for example that the phone has no space left for it.
void ConflictPopups::Dialogs::ShowMessage(const std::string& header, const std::string& text) {
    Zuzivaz::MessageData data;
    data.uniqueHeader = header;
    data.uniqueMessage = text;
    PopupManager::GetInstance().ShowPopupWithoutWaiting<Zuzivaz::PopupMessage>(data);
}

// Asks the player in a popup whether they agree to something that the backend wants, for example to replace their progress with a
// saved copy.
void ConflictPopups::Dialogs::AskYesNo(const std::string& headerKey, const std::string& text,
                                       std::function<void(bool)> answered) {
    YesNoData question;
    question.locaIdHeader = headerKey;
    question.localizedOverrideText = text;
    // The sync with the backend waits for the answer. So the popup is "forced": it opens even if another popup is just opening.
    Ask(question, std::move(answered), OpenFlags::None, /*forced=*/true);
}

void ConflictPopups::Dialogs::ShowVersionUpdate() {
    const Zuzivaz::VersionUpdateData data(GameConfigLoader::VersionStatus::Deprecated);
    PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupVersionUpdate>(OpenFlags::IsUnclearable, data);
}

// Called if the player's progress on this device differs from their progress in the cloud. Asks them which one they want to keep.
// `atOnce` is true if the player has just logged in, and waits for the result. Otherwise the question must not disturb them.
void ConflictPopups::Dialogs::AskForProgress(const ProgressSelectData& choice, bool atOnce) {
    Zuzivaz::ProgressSelectPuData data;
    data.choice = choice;
    PopupManager& popups = PopupManager::GetInstance();
    if (atOnce) {
        popups.ShowPopupWithoutWaiting<Zuzivaz::PopupProgressSelection>(std::move(data));
    } else if (!popups.GetLevelMap()) {
        Commands::RunOn(AskBeforeMapOpens(std::move(data)), popups);
    } else {
        popups.EnqueueUiBlockingCommands(AskWhenFree(std::move(data)));
    }
}

}  // namespace Corvex
