#pragma once

#include <string>
#include <string_view>

#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "game/accounts/PhonesTest.h"
#include "game/accounts/settings/PopupSettings.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

// Tests how a player moves from phone to phone, by tapping through the popups.
class MoveTest : public PhonesTest {
protected:
    MoveTest() { Engine::Screen::SetSize(Engine::Canvas::referenceSize); }

    static void Wait(double seconds) { Play::For(seconds); }
    static void Tap(const Engine::Handle<Engine::SceneObject>& target, std::string_view path) {
        ASSERT_TRUE(target && target->IsActive()) << path << " over " << GetPopup();
        Play::Tap(target->GetTransform());
    }
    // Waits until `popup` is open and no longer animated, and then taps the object at `path` in it.
    static void Tap(std::string_view popup, std::string_view path) {
        const auto isThere = [=] { return GetPopup() == popup && !Popup::PopupManager::IsAnimating(); };
        ASSERT_TRUE(StepUntil(isThere)) << popup << " under " << GetPopup();
        Wait(0.5);
        Tap(Popup::PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find(path), path);
    }
    static std::string GetPopup() { return Popup::PopupManager::GetInstance().GetCurrentPopupName(); }
    static void ClearPopups() {
        Popup::PopupManager::GetInstance().ClearAllStack();
        Wait(1);
    }

    static void RestartWithTitle() {   // as the player sees it: with the title screen, and then with the map
        UserSettings& settings = GetPlayer().GetSettings();
        settings.SetLastAcknowledgedToS(1);
        settings.SetLastAcknowledgedPrivacy(1);
        settings.SetLastAcknowledgedSummary(1);
        GetPlayer().SaveNow();
        PutAway();
        Services::Install();
        Engine::World::Get().LoadScene("LoadingScene");
    }

    static void TapSetting(std::string_view name) {
        Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupSettings>();
        Wait(1.5);
        Engine::Input::Scroll(Engine::Canvas::referenceSize / 2.0f, {0, -9});   // scrolls to the end of the list
        Wait(0.5);
        Tap("PopupSettings", "Panel/View/Rows/" + std::string(name));
    }
    static void SignIn(std::string_view person, std::string_view provider = "SignInWithGoogle") {
        TapSetting(provider);
        Tap("PopupAccountSheet", "Panel/People/" + std::string(person));
        Wait(1.5);
        Settle();
    }
    static void AskForDeletion(std::string_view person) {
        TapSetting("DeleteAccount");
        for (int step = 0; step < 3; ++step) {
            Tap("PopupDeleteAccount", "Panel/Confirm");
            Tap("PopupDeleteAccount", "Panel/Green");
        }
        Tap("PopupAccountSheet", "Panel/People/" + std::string(person));
        Wait(1.5);
    }
    static void WriteToSupport(std::string_view answer) {
        const auto tap = [](std::string_view path) {
            const auto desk = Engine::World::Get().Find("SupportScreen");
            ASSERT_TRUE(desk);
            Tap(desk->Find(path), path);
        };
        tap("Panel/Conversation/Send");   // sends the message that the game has prepared
        Wait(2);
        tap("Panel/Conversation/Input");
        Engine::Input::Type(answer);
        Wait(0.3);   // buttons ignore another tap within 0.2 seconds
        tap("Panel/Conversation/Send");
        Wait(2);
        Engine::Input::PressBack();
        Wait(1);
    }
    static void ChangeProfile(const std::string& name, std::string_view picture, std::string_view frame) {
        Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupSettings>();
        Tap("PopupSettings", "Panel/View/Rows/Profile");
        Tap("PopupEditProfile", "Panel/Name");
        Engine::Input::Type(Engine::TypedKey::end + std::string(20, '\b') + name + '\n');
        Wait(1);
        Tap("PopupEditProfile", "Panel/Pictures");
        Tap("PopupAvatars", "Panel/View/Entries/" + std::string(picture));
        Tap("PopupAvatars", "Panel/CloseButton");
        Tap("PopupEditProfile", "Panel/Frames");
        Tap("PopupFrames", "Panel/View/Entries/" + std::string(frame));
        ClearPopups();
    }
    static std::string DescribeProfile() {
        const ProfileSettings& profile = GetPlayer().GetSettings().GetProfile();
        return fmt::format("{} {} {}", profile.GetDisplayName(), profile.GetPictureSpriteId(), profile.GetBorderSpriteId());
    }
};

}  // namespace Corvex
