#include "game/social/friends/PopupSelfie.h"

#include <fmt/chrono.h>

#include "engine/core/Barrier.h"
#include "engine/core/Clock.h"
#include "engine/graphics/Screen.h"
#include "engine/platform/Files.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/SocialRecords.h"
#include "game/backend/signin/ISocialLogin.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/device/IFrontCamera.h"
#include "game/device/IShareSheet.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/friends/FriendsInviteSharer.h"
#include "game/popups/messages/PopupMessage.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsShareData;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupSelfie)

namespace {

std::string GetCityName() {
    const auto* city = GetConfiguration().GetCity(GetConfiguration().GetSelectedCityName());
    return city ? city->GetLocalizedName() : "";
}

std::string MakeFileName() {
    const Engine::UtcTime now = Engine::Clock::GetUtc(), local = now + Engine::Clock::GetLocalOffset(now);
    return fmt::format("{:%Y-%m-%d-%H%M%S}.png", fmt::gmtime(local));
}

// Saves the screen as a picture, and opens the phone's own dialog, in which the player can send the picture to friends. Throws an
// exception if that isn't possible.
void ShareScreen() {
    const auto file = Engine::Files::GetTemporaryFolder() / MakeFileName();
    if (!Engine::Screen::Save(file.string())) throw std::runtime_error("the selfie can't be saved");
    if (!IShareSheet::instance) throw std::runtime_error("this device can't share pictures");
    // The keys of the texts are misleading: "message" is the subject, for example of an e-mail, and "header" is the text.
    IShareSheet::instance->Share(
        {.title = Translate("pu_selfie_shareWith"),
         .subject = Translate("selfie_sharing_messageNew", GetExperimentLink(&ConfigurationDelta::socialLink)),
         .text = Translate("selfie_sharing_header", GetCityName()),
         .picture = file});
    DataFramework::Get<AnalyticsDataDispatcher>()->FireSelfieShared(AnalyticsShareData().SetType("LandmarkSelfie"));
    if (const auto& games = IGamesService::instance; games && games->IsSignedIn()) {
        games->UnlockAchievement(DataFramework::Get<GameConfigBehaviour>()->GetGameParameters().selfieAchievement);
    }
}

// Called when the player leaves the popup in which they can take a selfie. Bushes cover the screen for a moment, and the popup
// closes behind them. If the selfie couldn't be taken or shared, an error message follows.
CommandEnumerator CloseBehindTransition(Engine::Handle<PopupSelfie> popup, bool errorOccured) {
    PopupManager& popups = PopupManager::GetInstance();
    // If an exception stops this function while the bushes cover the screen, the end of this token uncovers it.
    const CommandLibrary::Token uncoverAfterError = popups.BeginSceneChange();
    popups.SetTransitionOverPopups(true);   // otherwise, the bushes would be behind the popup
    co_yield popups.WaitForTransitionIn(Popup::TransitionType::Bushes);
    if (popup) popup->Close();
    co_yield popups.WaitForTransitionOut();
    popups.SetTransitionOverPopups(false);
    if (!errorOccured) co_return;
    MessageData message;
    message.errorType = ErrorType::Unknown;
    popups.ShowPopup<PopupMessage>(Popup::OpenFlags::None, message);
}

}  // namespace

void PopupSelfie::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, landmarkImage, selfieRawImage, placeText, takingMode, chosingMode, takeButton, retakeButton, shareButton,
                backButton);
    fields("blendOutGO", controls);
}

void PopupSelfie::OnCreate() {
    PopupBase::OnCreate();
    takeButton->clicked.Add(this, &PopupSelfie::OnTakeSelfieButtonClicked);
    retakeButton->clicked.Add(*this, [this] { LetPlayerTakePicture(); });
    shareButton->clicked.Add(*this, [this] { StartRoutine(Share()); });
    backButton->clicked.Add(this, &PopupSelfie::OnBackButtonClicked);
}

// Shows the landmark in front of the camera's picture. Without data, there is no landmark.
void PopupSelfie::UpdatePopup(const PopupData& newData) {
    const auto data = newData ? Expect<SelfieData>(newData) : nullptr;
    onBackButton = [this] { OnBackButtonClicked(); };
    isSharing = isLeaving = false;
    landmarkImage->SetSprite(data ? data->landmark : nullptr);
    landmarkImage->SetEnabled(data && data->landmark);
    placeText->SetPlainText(GetCityName());
    controls->SetActive(true);
    LetPlayerTakePicture();
}

void PopupSelfie::OnDisable() {
    PopupBase::OnDisable();
    if (IFrontCamera::instance) IFrontCamera::instance->Stop();
}

// --- The camera

// Shows the latest picture from the camera.
void PopupSelfie::OnUpdate() {
    const auto& camera = IFrontCamera::instance;
    if (!camera || !camera->IsPlaying()) return;
    selfieRawImage->SetSprite(camera->GetPicture());
    selfieRawImage->GetTransform().SetLocalEuler({0, 0, camera->GetVideoRotationAngle()});
}

// Starts the camera, and shows the button that takes the picture.
void PopupSelfie::LetPlayerTakePicture() {
    takingMode->SetActive(true);
    chosingMode->SetActive(false);
    if (IFrontCamera::instance) IFrontCamera::instance->Play();
}

// In this popup, players take a selfie in front of a landmark of the city. Until they tap the button, the popup shows what the
// camera sees. The tap freezes the picture. Then they can share it, or take another one.
void PopupSelfie::OnTakeSelfieButtonClicked() {
    const auto& camera = IFrontCamera::instance;   // null if the phone has no front camera
    if (!camera) return;
    camera->Stop();                 // its last picture stays visible
    takingMode->SetActive(false);   // the button that takes the picture
    chosingMode->SetActive(true);   // the buttons that share the picture, or take another one
}

// --- Sharing

// The screen shows a selfie that the player has just taken in front of a landmark. Lets them send a picture of the screen to
// friends. Then closes this popup, with a message if something has failed.
Engine::Routine PopupSelfie::Share() {
    if (isSharing || isLeaving) co_return;
    isSharing = true;
    // The buttons mustn't be in the picture. So hide them, and wait until a whole frame was drawn without them.
    controls->SetActive(false);
    co_await Engine::NextFrame{};
    co_await Engine::EndOfFrame{};
    const bool isShared = Engine::Guard([] { ShareScreen(); }, "while sharing a selfie");   // false if this throws an exception
    isSharing = false;
    Leave(/*errorOccured=*/!isShared);
}

void PopupSelfie::Leave(bool errorOccured) {
    if (isSharing || std::exchange(isLeaving, true)) return;
    if (IFrontCamera::instance) IFrontCamera::instance->Stop();
    Commands::RunOn(CloseBehindTransition(this, errorOccured), PopupManager::GetInstance());
}

}  // namespace Corvex::Zuzivaz
