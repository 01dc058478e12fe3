#include "game/maps/world/LoadingCitySign.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/backend/ErrorCodes.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/DownloadProgressBar.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

REGISTER_COMPONENT(LoadingCitySign)
REGISTER_COMPONENT(ComingSoonSign)

void LoadingCitySign::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, cityNameText, infoText, spinner, failureIcon, retryButton, lockableImages, downloadProgressBar);
}

void LoadingCitySign::OnCreate() {
    retryButton->clicked.Add(this, &LoadingCitySign::Retry);
    for (const auto& image : lockableImages) unlockedSprites.push_back(image->GetSprite()->name);
}

void LoadingCitySign::UpdateLockedState(bool isUnlocked) {
    for (std::size_t i = 0; i < lockableImages.size(); ++i) {
        lockableImages[i]->SetSprite(Engine::Sprite::Find(unlockedSprites[i] + (isUnlocked ? "" : "_locked")));
    }
}

void LoadingCitySign::OnUpdate() { downloadProgressBar->UpdateHandle(download); }

void LoadingCitySign::Setup(const std::string& cityName, std::function<void()> onRetry) {
    cityNameText->SetText(cityName);
    retryAction = std::move(onRetry);
    Show(/*hasFailed=*/false);
}

// This sign stands on the world map until the real sign of a city is loaded. If loading has failed, it has a button to try again.
void LoadingCitySign::Show(bool hasFailed) {
    infoText->SetText(Translate(hasFailed ? "info_loadingFailed" : "button_loading"));
    spinner->SetActive(!hasFailed);
    failureIcon->SetActive(hasFailed);
    retryButton->GetObject().SetActive(hasFailed);
}

// Shows that the sign of a city couldn't be loaded. If the player has tried again with the button, also opens an error popup, unless
// they have left the world map meanwhile. The popup could interrupt a level then, although nothing is missing there.
void LoadingCitySign::FailedLoading(bool wasAskedFor) {
    Show(/*hasFailed=*/true);
    download = {};   // otherwise, OnUpdate() would show the progress bar again
    downloadProgressBar->Hide();
    const bool isPlayerWaiting = wasAskedFor && GetObject().IsActive();
    if (isPlayerWaiting) Popup::PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::addressableDownloadFailed);
}

void LoadingCitySign::Retry() {
    Show(/*hasFailed=*/false);
    if (retryAction) retryAction();
}

// --- ComingSoonSign

namespace {

ContentContainer& GetContent() { return *GetConfiguration().contentContainer; }

}  // namespace

void ComingSoonSign::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, timerText); }

void ComingSoonSign::Init(int releasedCityCount, std::function<void()> onReleased) {
    lastReleasedCityCount = releasedCityCount;
    contentReleasedCallback = std::move(onReleased);
    CheckForRelease();
}

// Looks for the release date of the next city. If cities were released since the last call, calls contentReleasedCallback(). Clears
// the configuration's cache first, because it may still contain an outdated list of cities.
void ComingSoonSign::CheckForRelease() {
    GetContent().ClearCachedRunningCities();
    expectedReleaseDate = 0;
    for (const auto* city : GetContent().GetCities()) {   // includes cities that aren't released yet
        const bool isAhead = city->releaseTimestamp > Engine::Clock::GetUnixMilliseconds();
        const bool isSooner = expectedReleaseDate == 0 || city->releaseTimestamp < expectedReleaseDate;
        if (isAhead && isSooner) expectedReleaseDate = city->releaseTimestamp;
    }
    timerText->GetObject().SetActive(expectedReleaseDate != 0);
    const int releasedCityCount = static_cast<int>(GetConfiguration().GetCities(/*releasedContentOnly=*/true).size());
    if (lastReleasedCityCount >= releasedCityCount) return;
    lastReleasedCityCount = releasedCityCount;
    if (contentReleasedCallback) contentReleasedCallback();
}

// This sign at the end of the world map shows how long it takes until the next city is released.
void ComingSoonSign::OnUpdate() {
    if (expectedReleaseDate == 0) return;
    const std::chrono::milliseconds left(expectedReleaseDate - Engine::Clock::GetUnixMilliseconds());
    // `addOne` rounds the time up: "5h" if 4 hours and 20 minutes are left.
    const std::string time =
        TimeHelper::GenerateTimeString(/*preLabel=*/"", left, /*postLabel=*/"", /*useFullWords=*/false, /*addOne=*/true);
    const std::string text = Translate("comingSoonIn", time);
    if (text != shownText) {
        shownText = text;
        timerText->SetText(text);
    }
    if (left < std::chrono::seconds(1)) CheckForRelease();
}

}  // namespace Corvex
