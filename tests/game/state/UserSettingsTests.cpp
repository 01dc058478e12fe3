#include "game/state/trees/UserSettings.h"

#include <gmock/gmock.h>

#include "game/state/PlayerTest.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/trees/AutoPopupsSetting.h"

namespace Corvex {
namespace {

class UserSettingsTest : public PlayerTest {
protected:
    UserSettings& settings = hub->GetSettings();
};

}  // namespace

TEST_F(UserSettingsTest, SettingsOfOlderVersionsAreMigrated) {
    settings.SetFromJsonDataLocally(Engine::Json::parse(
        R"({"dogFTUEPlayed":true,"tilesetsFTUEPlayed":true,"timeContinueFTUEPlayed":true,)"
        R"("profileName":"Ada","profilePictureSpriteId":4})"));
    EXPECT_TRUE(settings.ConvertOldFTUESettings());
    EXPECT_THAT(GetProgress().GetPlayedFTUEs(), testing::ElementsAre("ContinueFTUETime", "DogFTUE"));
    EXPECT_FALSE(settings.ConvertOldFTUESettings());

    ProfileSettings& profile = settings.GetProfile();
    profile.ConvertOldSettings();
    EXPECT_EQ(profile.GetUserName(), "Ada");
    profile.SetUserName("Bea");
    profile.ConvertOldSettings();
    EXPECT_EQ(profile.GetUserName(), "Bea");
    EXPECT_EQ(profile.GetPictureSpriteId(), 4);
    EXPECT_EQ(settings.GetJsonDataLocally()["tilesetsFTUEPlayed"], true);   // not used any more, but still saved
}

TEST_F(UserSettingsTest, UserNamesAreSavedUrlEncoded) {
    ProfileSettings& profile = settings.GetProfile();
    profile.SetDisplayName("Ada & Bea");
    EXPECT_EQ(profile.GetUserName(), "Ada%20%26%20Bea");
    EXPECT_EQ(profile.GetDisplayName(), "Ada & Bea");
    profile.SetUserName("Ada\u200B#42");
    EXPECT_EQ(profile.GetDisplayName(), "Ada");
}

TEST_F(UserSettingsTest, SecondsSinceTheLastSessionAreCounted) {
    EXPECT_EQ(settings.GetSecondsSinceSessionStop(), 0);
    settings.SaveSessionStop();
    Engine::Clock::Advance(90);
    EXPECT_EQ(settings.GetSecondsSinceSessionStop(), 90);
    Engine::Clock::Advance(-200);   // the clock is set back
    EXPECT_EQ(settings.GetSecondsSinceSessionStop(), 0);
    Engine::Clock::Advance(-10);
    EXPECT_EQ(settings.GetSecondsSinceSessionStop(), -10);
    const std::string log = TakeLog();
    EXPECT_EQ(std::ranges::count(log, '\n'), 1);
}

TEST_F(UserSettingsTest, PayersKeepTheirShopTier) {
    settings.UpdatePayerState(2);
    settings.UpdatePayerState(0);
    EXPECT_EQ(settings.GetShopTier(), 2);
    EXPECT_TRUE(settings.GetIsPayer());
    settings.UpdatePayerState(0, "pack", "withdrawn");
    EXPECT_EQ(settings.GetSegmentation().GetLastTier(), 2) << "offers depend on what the player usually pays";

    settings.SetSelectedTileSetId(3);
    EXPECT_EQ(settings.GetSelectedTileSetId(), 3);
    settings.SetSelectedTileSetId(77);
    settings.SetSelectedTileSetId(0);
    EXPECT_EQ(settings.GetSelectedTileSetId(), 0);
    EXPECT_EQ(settings.GetOldTilesetCount(), 1);
}

TEST_F(UserSettingsTest, AutomaticPopupsRespectCooldownsAndTriggers) {
    AutoPopup popup;
    popup.id = "RateMe";
    popup.cooldown = {.onlyOncePerSubId = true, .startCooldownSeconds = 60};
    const auto canShow = [&] { return settings.GetAutoPopups().GetState(popup).CheckIfDue(popup); };
    EXPECT_FALSE(canShow());
    Engine::Clock::Advance(61);
    EXPECT_TRUE(canShow());
    popup.triggers.emplace().hasClub = true;
    EXPECT_FALSE(canShow());
    popup.triggers->hasClub = false;
    EXPECT_TRUE(canShow());

    settings.GetAutoPopups().GetState(popup).StartCooldown(popup);
    EXPECT_FALSE(canShow());
    popup.subId = "spring";
    popup.cooldown->startCooldownSeconds.reset();
    EXPECT_TRUE(canShow());
    popup.start.startTimestamp = Engine::Clock::GetUnixMilliseconds() + 5000;
    EXPECT_FALSE(canShow());
    Engine::Clock::Advance(6);
    EXPECT_TRUE(canShow());
    popup.start = {.startCron = "0 8 * * 1"};   // every Monday
    EXPECT_TRUE(canShow());
}

}  // namespace Corvex
