#include "game/content/DownloadProgressBar.h"

#include <unicode/numberformatter.h>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/text/TextLayout.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::UI {

REGISTER_COMPONENT(ImageDownloadProgressBar)
REGISTER_COMPONENT(SpriteDownloadProgressBar)

namespace {

float ToKiloBytes(std::int64_t bytes) { return static_cast<float>(bytes) / 1024; }

// Returns for example "2048.00 KB", or "2048,00 KB" in languages that write decimals after a comma.
std::string WriteKiloBytes(float kiloBytes) {
    UErrorCode error = U_ZERO_ERROR;
    const auto language = icu::Locale::forLanguageTag(Engine::TextLayout::GetLanguage(), error);
    const auto format = icu::number::NumberFormatter::withLocale(language)
                            .precision(icu::number::Precision::fixedFraction(2))
                            .grouping(UNUM_GROUPING_OFF);   // Text groups the digits, but only before a comma
    std::string text;
    return format.formatDouble(kiloBytes, error).toString(error).toUTF8String(text) + " KB";
}

}  // namespace

void DownloadProgressBar::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, progressText); }

void DownloadProgressBar::OnCreate() { ASSERT_PRESENT(progressText); }

// Shows the progress of a download. Callers pass the download in every frame. The bar stays hidden until the size of the download
// is known. From then on, OnUpdate() updates the bar.
void DownloadProgressBar::UpdateHandle(const ContentHandle& newHandle) {
    if (newHandle == handle) return;   // the bar already shows this download
    const std::int64_t total = newHandle.GetDownloadStatus().totalBytes;
    const bool isShown = !newHandle.IsDone() && total > 0;
    GetObject().SetActive(isShown);
    if (!isShown) return;
    handle = newHandle;
    totalKiloBytes = ToKiloBytes(total);
    UpdateProgress(0);
}

void DownloadProgressBar::Hide() { GetObject().SetActive(false); }

void DownloadProgressBar::UpdateProgress(float downloadedKiloBytes) {
    if (downloadedKiloBytes >= totalKiloBytes) return Hide();
    SetFill(downloadedKiloBytes / totalKiloBytes);
    progressText->SetText(WriteKiloBytes(downloadedKiloBytes) + " / " + WriteKiloBytes(totalKiloBytes));
}

// Updates the bar every few frames, and hides it at the end of the download.
void DownloadProgressBar::OnUpdate() {
    if (handle.IsDone()) return Hide();
    if (framesSinceUpdate < UpdateInterval) {
        ++framesSinceUpdate;
        return;
    }
    framesSinceUpdate = 0;
    UpdateProgress(ToKiloBytes(handle.GetDownloadStatus().downloadedBytes));
}

void ImageDownloadProgressBar::Describe(Engine::Fields& fields) {
    DownloadProgressBar::Describe(fields);
    LIST_FIELDS(fields, fillingImage);
}

void ImageDownloadProgressBar::OnCreate() {
    DownloadProgressBar::OnCreate();
    ASSERT_PRESENT(fillingImage);
}

void SpriteDownloadProgressBar::Describe(Engine::Fields& fields) {
    DownloadProgressBar::Describe(fields);
    LIST_FIELDS(fields, maskTrans);
}

void SpriteDownloadProgressBar::OnCreate() {
    DownloadProgressBar::OnCreate();
    ASSERT_PRESENT(maskTrans);
}

}  // namespace Corvex::UI
