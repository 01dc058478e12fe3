#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/content/ContentHandle.h"

namespace Corvex::UI {

// Shows how much of a download has arrived. It is there only while something comes in.
class DownloadProgressBar : public Engine::Component {
public:
    void UpdateHandle(const ContentHandle& newHandle);   // the download to show; told again until its size is known
    void Hide();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    virtual void SetFill(float share) = 0;

private:
    static constexpr int UpdateInterval = 10;   // frames between two looks

    void UpdateProgress(float downloadedKiloBytes);

    Engine::Handle<Engine::Text> progressText;
    ContentHandle handle;
    float totalKiloBytes = 0;
    int currentUpdateInterval = 0;
};

class ImageDownloadProgressBar : public DownloadProgressBar {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void SetFill(float share) override { fillingImage->SetFillAmount(share); }

private:
    Engine::Handle<Engine::Image> fillingImage;
};

// For what stands in the world: a mask uncovers it.
class SpriteDownloadProgressBar : public DownloadProgressBar {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void SetFill(float share) override { maskTrans->SetLocalScale({share, 1, 1}); }

private:
    Engine::Handle<Engine::Transform> maskTrans;
};

}  // namespace Corvex::UI
