#include "engine/platform/Files.h"
#include "game/Play.h"
#include "game/device/IShareSheet.h"
#include "game/foundation/hub/DeviceCapabilities.h"
#include "game/maps/MapScroll.h"
#include "game/maps/MapTest.h"
#include "game/maps/city/Landmark.h"
#include "game/maps/hud/InterfaceLandmarkUi.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/GamesService.h"
#include "game/state/trees/WorldSetting.h"
#include "services/phone/FrontCamera.h"
#include "services/phone/PermissionService.h"

namespace Corvex {

// Opens the map at a claimed landmark, and records what the player shares.
class SelfieTest : public MapTest, public IShareSheet {
protected:
    SelfieTest() {
        std::filesystem::remove(Engine::Files::GetDataFolder() / "permissions.json");
        IFrontCamera::instance = std::make_shared<Services::FrontCamera>();
        IPermissionService::instance = std::make_shared<Services::PermissionService>();
        IShareSheet::instance = std::shared_ptr<IShareSheet>(std::shared_ptr<void>(), this);
        IGamesService::instance = games;
        games->isSignedIn = true;
        Reach({0, 32});
        GetProgress().GetWorld(0).GetLandmarks()[0].SetClaimed(true);
        OpenMap();
    }
    ~SelfieTest() override {
        IFrontCamera::instance = nullptr;
        IPermissionService::instance = nullptr;
        IShareSheet::instance = nullptr;
        IGamesService::instance = nullptr;
    }

    void Share(const Message& message) override {
        EXPECT_GT(std::filesystem::file_size(message.picture), 1000u);
        if (isBroken) throw std::runtime_error("no app takes it");
        texts.push_back(message.text);
    }
    void AskForSelfie(const char* answerToPhone) {
        const auto& landmark = map->GetLandmark(0);
        MapScroll& scroll = *map->GetComponent<MapScroll>();
        scroll.GetContent().SetAnchoredPosition({0, scroll.GetOffsetOf(landmark->GetTransform().GetLocalPosition().y)});
        Step();
        Answer(*landmark, answerToPhone);
    }
    void Answer(const Landmark& landmark, const char* answerToPhone) {
        TapOn(*landmark.GetSelfieButton());
        Step(1);
        TapPopup("Panel/Yes");
        Step(2);   // waits until the permission dialog is open
        TapPopup(answerToPhone);
        Step(3);
    }

    std::vector<std::string> texts;
    bool isBroken = false;
    std::shared_ptr<GamesService> games = std::make_shared<GamesService>();
};

TEST_F(SelfieTest, SelfieCanBeSharedOnceTheCameraIsAllowed) {
    AskForSelfie("Panel/No");
    EXPECT_TRUE(Play::IsShown("PopupMessage"));
    TapPopup("Panel/OkCloseButton");
    Step(1);
    AskForSelfie("Panel/Yes");
    Play::Tap("PopupSelfie/Buttons/Taking/Take");
    Step(1);
    EXPECT_FALSE(IFrontCamera::instance->IsPlaying());
    Play::Tap("PopupSelfie/Buttons/Choosing/Again");
    Step(1);
    Play::Tap("PopupSelfie/Buttons/Taking/Take");
    Step(1);
    Play::Tap("PopupSelfie/Buttons/Choosing/Share");
    Step(4);
    EXPECT_EQ(texts, std::vector<std::string>{"Greetings from Lantern Harbor! I'm here: Lisbon"});
    EXPECT_EQ(games->achievements, std::vector<std::string>{"landmark-selfie"});
    EXPECT_FALSE(Play::IsShown("PopupSelfie"));
    EXPECT_TRUE(Services::PermissionService().IsPermissionGranted(AndroidPermissionsManager::CAMERA_PERMISSION));
}

TEST_F(SelfieTest, SelfieNeedsStoragePermissionOnOldSystems) {
    DataFramework::Get<DeviceCapabilities>()->systemLevel = 23;
    AskForSelfie("Panel/Yes");
    EXPECT_FALSE(Play::IsShown("PopupSelfie"));
    TapPopup("Panel/No");
    Step(3);
    EXPECT_TRUE(Play::IsShown("PopupMessage"));
    TapPopup("Panel/OkCloseButton");
    Step(1);
    AskForSelfie("Panel/Yes");   // only asks for the permission that is still missing
    EXPECT_TRUE(Play::IsShown("PopupSelfie"));
}

TEST_F(SelfieTest, MapScrollsBackAfterASelfieAtANewLandmark) {
    for (int i = 0; i < 32; ++i) GetProgress().GetLevel({0, i}).Won(1000, 3, i + 1, false);
    const MapScroll& scroll = *map->GetComponent<MapScroll>();
    const float place = scroll.GetCurrentOffset();
    TapOn(*InterfaceLandmarkUi::GetInstance()->GetButton());
    StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect"; });
    Step(6);   // waits until the popup can be closed
    TapPopup("CloseButton");
    const auto landmark = map->GetLandmark(1);
    StepUntil([&] { return landmark->GetSelfieButton()->GetObject().IsActive() && !map->IsLocked(); });
    const float there = scroll.GetCurrentOffset();
    EXPECT_GT(there, place + 100);
    Answer(*landmark, "Panel/Yes");
    EXPECT_EQ(scroll.GetCurrentOffset(), there);
    StepUntil([] { return !Popup::PopupManager::GetInstance().IsInTransition(); });
    Play::Tap("PopupSelfie/Buttons/Back");
    StepUntil([&] { return scroll.GetCurrentOffset() != there; }, 10);
    TapOn(*map->GetQuickStartButton());
    EXPECT_NE(scroll.GetCurrentOffset(), place);
    Step(1.5);
    EXPECT_EQ(Popup::PopupManager::GetInstance().GetCurrentPopupName(), "PopupPlay");
    EXPECT_EQ(scroll.GetCurrentOffset(), place);   // the map has scrolled on below the popup
}

// The player looks at an early level, claims two landmarks before the map has scrolled back, and then opens the popup of a level.
// The map scrolls back to the early level below the popup. After the popup is closed, the map must not move again.
TEST_F(SelfieTest, MapScrollsBackOnceAfterSeveralNewLandmarks) {
    for (int i = 0; i < 32; ++i) GetProgress().GetLevel({0, i}).Won(1000, 3, i + 1, false);
    MapScroll& scroll = *map->GetComponent<MapScroll>();
    scroll.FocusViewInstantly(4);
    const float place = scroll.GetCurrentOffset();
    const auto getPopup = [] { return Popup::PopupManager::GetInstance().GetCurrentPopupName(); };
    for (int landmark = 1; landmark < 3; ++landmark) {
        TapOn(*InterfaceLandmarkUi::GetInstance()->GetButton());
        StepUntil([&] { return getPopup() == "GiftEffect"; });
        Step(6);   // waits until the popup can be closed
        TapPopup("CloseButton");
        StepUntil([&] { return map->GetLandmark(landmark)->GetSelfieButton()->GetObject().IsActive() && !map->IsLocked(); });
        EXPECT_NE(scroll.GetCurrentOffset(), place);
    }
    StepUntil([&] { return map->GetQuickStartButton()->IsShown(); });
    Step(0.5);
    TapOn(*map->GetQuickStartButton());
    StepUntil([&] { return getPopup() == "PopupPlay"; });
    Step(1.5);
    TapPopup("Panel/CloseButton");
    int framesElsewhere = 0, framesLocked = 0;
    for (int frame = 0; frame < 180; ++frame, Step()) {
        framesElsewhere += scroll.GetCurrentOffset() != place;
        framesLocked += map->IsLocked() && !Popup::PopupManager::GetInstance().HasOpenPopup();
    }
    EXPECT_EQ(framesElsewhere, 0);
    EXPECT_EQ(framesLocked, 0);
}

TEST_F(SelfieTest, MessageAppearsIfAnotherAppUsesTheCamera) {
    struct BusyCamera : Services::FrontCamera {
        bool IsPlaying() const override { return false; }
    };
    IFrontCamera::instance = std::make_shared<BusyCamera>();
    AskForSelfie("Panel/Yes");
    EXPECT_TRUE(Play::IsShown("PopupSelfie"));
    Step(8);
    EXPECT_FALSE(Play::IsShown("PopupSelfie"));
    EXPECT_TRUE(Play::IsShown("PopupMessage"));
}

TEST_F(SelfieTest, MessageAppearsIfSharingFails) {
    isBroken = true;
    AskForSelfie("Panel/Yes");
    Play::Tap("PopupSelfie/Buttons/Taking/Take");
    Step(1);
    Play::Tap("PopupSelfie/Buttons/Choosing/Share");
    Step(4);
    EXPECT_FALSE(Play::IsShown("PopupSelfie"));
    EXPECT_TRUE(Play::IsShown("PopupMessage"));
    EXPECT_EQ(std::exchange(errors, {}).size(), 1u);
}

}  // namespace Corvex
