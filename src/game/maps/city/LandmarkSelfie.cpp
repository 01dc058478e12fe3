#include "game/maps/city/LandmarkSelfie.h"

#include "game/device/AndroidPermissionsManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/social/friends/PopupSelfie.h"
#include "game/widgets/input/ButtonBlockManager.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::OpenFlags;
using Popup::PopupManager;

namespace {

CommandEnumerator Open(Zuzivaz::SelfieData data) {
    const Zuzivaz::ButtonHold taps;   // a second one would open it twice
    PopupManager& popups = PopupManager::GetInstance();
    const CommandLibrary::Token way = popups.HoldWay();
    co_yield popups.WaitForTransitionIn(Popup::TransitionType::Bushes);
    popups.ShowPU<Zuzivaz::PopupSelfie>(OpenFlags::None, data);
    co_yield Commands::WaitForFrames(1);
    popups.SetPlaneLayerToPu(true);
    co_yield popups.WaitForTransitionOut();
    popups.SetPlaneLayerToPu(false);
}

void TellThatCameraIsMissing(const std::string&) {
    Zuzivaz::MessageData message;
    message.errorType = Zuzivaz::ErrorType::CameraPermissionMissing;
    PopupManager::GetInstance().ShowPU<Zuzivaz::PopupMessage>(OpenFlags::None, message);
}

}  // namespace

void LandmarkSelfie::Begin(const Engine::SpriteRef& landmark) {
    constexpr const char* camera = AndroidPermissionsManager::CAMERA_PERMISSION;
    Zuzivaz::SelfieData data;
    data.landmark = landmark;
    const auto open = [data](const std::string&) { Commands::RunOn(Open(data), PopupManager::GetInstance()); };
    if (AndroidPermissionsManager::IsPermissionGranted(camera)) return open(camera);
    Zuzivaz::Ask("pu_selfie_yesNoHeader", "pu_selfie_yesNoText", [open](bool isYes) {
        if (isYes) AndroidPermissionsManager::RequestPermission({camera}, {open, TellThatCameraIsMissing});
    });
}

}  // namespace Corvex
