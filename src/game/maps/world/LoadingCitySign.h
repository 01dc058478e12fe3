#pragma once

#include <functional>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/content/ContentHandle.h"

namespace Engine {
class Button;
}

namespace Corvex {

namespace UI {
class DownloadProgressBar;
}

// Placeholder for a city's sign while it is loading. If loading fails, shows a button to try again.
class LoadingCitySign : public Engine::Component {
public:
    void Setup(const std::string& cityName, std::function<void()> onRetry);
    void UpdateLockedState(bool isUnlocked);
    void ShowDownload(const ContentHandle& newDownload) { download = newDownload; }
    void FailedLoading(bool wasAskedFor);   // `wasAskedFor`: the player has tried again, and gets an error popup

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    void Show(bool hasFailed);
    void Retry();

    Engine::Handle<Engine::Text> cityNameText, infoText;
    Engine::Handle<Engine::SceneObject> spinner, failureIcon;
    Engine::Handle<Engine::Button> retryButton;
    std::vector<Engine::Handle<Engine::Image>> lockableImages;
    std::vector<std::string> unlockedSprites;   // locked versions have the suffix "_locked"
    Engine::Handle<UI::DownloadProgressBar> downloadProgressBar;
    ContentHandle download;
    std::function<void()> retryAction;
};

// Sign at the end of the world map. Shows when the next city will be released.
class ComingSoonSign : public Engine::Component {
public:
    void Init(int releasedCityCount, std::function<void()> onReleased);
    void CheckForRelease();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnUpdate() override;

private:
    Engine::Handle<Engine::Text> timerText;
    std::function<void()> contentReleasedCallback;
    int lastReleasedCityCount = 0;
    std::int64_t expectedReleaseDate = 0;   // Unix milliseconds; 0 if none is known
    std::string shownText;
};

}  // namespace Corvex
