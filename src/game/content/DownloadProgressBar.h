#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/content/ContentHandle.h"

namespace Corvex::UI {

// Shows how much of a download has arrived. Only visible during a download.
class DownloadProgressBar : public Engine::Component {
public:
    void UpdateHandle(const ContentHandle& newHandle);   // call this in every frame until the download's size is known
    void Hide();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    virtual void SetFill(float share) = 0;

private:
    static constexpr int UpdateInterval = 10;   // frames between two updates

    void UpdateProgress(float downloadedKiloBytes);

    Engine::Handle<Engine::Text> progressText;
    ContentHandle handle;
    float totalKiloBytes = 0;
    int framesSinceUpdate = 0;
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

// Progress bar for objects in the world. The width of its mask shows the progress.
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
