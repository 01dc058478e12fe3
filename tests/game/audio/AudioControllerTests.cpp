#include "game/audio/AudioController.h"

#include "engine/core/Clock.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "game/audio/Silence.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/spare/AnimationHelper.h"
#include "game/spare/Firework.h"
#include "game/state/StateTest.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {
namespace {

using Engine::Audio;
using enum SoundEffectType;

// Without a sound card, music advances with the game's clock.
class AudioControllerTest : public StateTest {
protected:
    AudioControllerTest() { setenv("ALSOFT_DRIVERS", "-all", 1); }

    static void Pass(double seconds) {
        for (int i = 0; i < std::lround(seconds * 50); ++i) Engine::World::Get().Step(0.02);
    }
    static AudioController& GetAudio() { return AudioController::GetInstance(); }
};

TEST_F(AudioControllerTest, PopupThatOpensRightAfterAClickIsSilent) {
    EXPECT_TRUE(GetAudio().PlayPUSound(ShowBanner));
    EXPECT_TRUE(GetAudio().PlayButtonSound(UIButton));
    Pass(0.2);
    EXPECT_FALSE(GetAudio().PlayPUSound(ShowBanner));
    EXPECT_TRUE(GetAudio().PlayButtonSound(UIButton));
    Pass(0.2);
    EXPECT_FALSE(GetAudio().PlayPUSound(ShowBanner));
    Pass(0.2);
    EXPECT_TRUE(GetAudio().PlayPUSound(ShowBanner));
    Pass(0.02);
    EXPECT_FALSE(GetAudio().PlayPUSound(ShowBanner)) << "two popups that close together must make one sound";

    Engine::Clock::SetScale(25);   // the tap has also sped up an animation
    EXPECT_TRUE(GetAudio().PlayButtonSound(UIButton));
    Pass(0.2);
    EXPECT_FALSE(GetAudio().PlayPUSound(ShowBanner));
    Engine::Clock::SetScale(1);
}

TEST_F(AudioControllerTest, NoNewSoundsPlayWhileSoundIsOff) {
    DataFramework::GetInstance();
    const auto source = GetAudio().PlayAudio(MiniTournament_EventScreen, 1, 0, 1, 0, true);
    GetAudio().PlayAudioDelayed(AddCoin, 0.1f);
    GetAudio().SetSoundEnabled(false);
    EXPECT_FALSE(GetPlayer().GetSettings().GetSoundEnabled());
    EXPECT_FALSE(GetAudio().PlayAudio(UIButton));
    EXPECT_FALSE(GetAudio().PlayButtonSound(UIButton));
    EXPECT_FALSE(GetAudio().PlayPUSound(ShowBanner));
    GetAudio().PlayAudioDelayed(AddCoin, 0.3f);
    Pass(0.2);
    GetAudio().SetSoundEnabled(true);
    Pass(0.2);
    EXPECT_EQ(GetAudio().GetCurrentSoundEffect(), MiniTournament_EventScreen);
    EXPECT_TRUE(Audio::IsPlaying(source));
    GetAudio().StopAudio(MiniTournament_EventScreen);
    EXPECT_FALSE(Audio::IsPlaying(source));
}

TEST_F(AudioControllerTest, CurrentSoundIsForgottenAfterTwiceItsLength) {
    GetAudio().PlayAudio(TileFalling, 0.5f, 99);
    Pass(3.5);
    EXPECT_EQ(GetAudio().GetCurrentSoundEffect(), TileFalling);
    Pass(2);
    EXPECT_EQ(GetAudio().GetCurrentSoundEffect(), None);
    EXPECT_FALSE(GetAudio().PlayAudio(NotUsed29));
}

TEST_F(AudioControllerTest, FastForwardNeitherStacksNorCutsOffSounds) {
    Engine::Clock::SetScale(25);
    const auto coin = GetAudio().PlayAudio(AddCoin);
    EXPECT_TRUE(GetAudio().PlayAudio(AddCoin));
    EXPECT_FALSE(GetAudio().PlayAudio(AddCoin));
    EXPECT_TRUE(GetAudio().PlayAudio(GetStar));
    Pass(0.1);
    EXPECT_TRUE(Audio::IsPlaying(coin));
    EXPECT_TRUE(GetAudio().PlayAudio(AddCoin));
    Engine::Clock::SetScale(1);
    for (int i = 0; i < 5; ++i) EXPECT_TRUE(GetAudio().PlayAudio(AddCoin)) << "all sounds must play at normal speed";
}

TEST_F(AudioControllerTest, MenuMusicContinuesWhereItWasFadedOut) {
    GetAudio().FadeInMenuMusic();
    while (Audio::GetMusicPosition() == 0) Pass(0.02);   // the music is unpacked first
    Pass(5);
    const float stopped = Audio::GetMusicPosition();
    GetAudio().FadeOutMenuMusic();
    Pass(1.1);
    GetAudio().FadeInGameMusic();
    EXPECT_EQ(Audio::GetMusicPosition(), 0);
    Pass(3);
    GetAudio().FadeOutMusic();
    GetAudio().FadeInMenuMusic();
    Pass(0.9);
    EXPECT_LT(Audio::GetMusicPosition(), stopped) << "the game's music must fade out first";
    Pass(0.15);
    EXPECT_NEAR(Audio::GetMusicPosition(), stopped + 1, 0.2);

    GetAudio().FadeOutMenuMusic();
    Pass(0.5);
    GetAudio().FadeInMusic();   // the music hasn't faded out yet
    Pass(2);
    GetAudio().FadeInMenuMusic();
    EXPECT_NEAR(Audio::GetMusicPosition(), stopped + 1, 0.1);
}

TEST_F(AudioControllerTest, FastForwardDoesNotCutMusicOff) {
    GetAudio().FadeInGameMusic();
    while (Audio::GetMusicPosition() == 0) Pass(0.02);
    Pass(1);
    GetAudio().FadeInMenuMusic();
    Engine::Clock::SetScale(25);
    Pass(0.5);
    EXPECT_GT(Audio::GetMusicPosition(), 1) << "the game's music must still fade out";
    Engine::Clock::SetScale(1);
}

TEST_F(AudioControllerTest, GameIsSilentDuringVideosAndMusicContinuesAfterwards) {
    GetAudio().FadeInMenuMusic();
    while (Audio::GetMusicPosition() == 0) Pass(0.02);
    Pass(3);
    const float before = Audio::GetMusicPosition();
    const auto fanfare = GetAudio().PlayAudio(AddCoin);
    auto silence = SilenceGame();
    EXPECT_FALSE(Audio::IsPlaying(fanfare));
    EXPECT_FALSE(GetAudio().PlayAudio(AddCoin));
    Pass(5);
    EXPECT_EQ(Audio::GetMusicPosition(), before);
    silence = nullptr;
    EXPECT_TRUE(GetAudio().PlayAudio(AddCoin));
    Pass(1);
    EXPECT_NEAR(Audio::GetMusicPosition(), before + 1, 0.1);

    silence = SilenceGame();
    GetAudio().FadeInGameMusic();   // the player has started a level meanwhile
    Pass(3);
    EXPECT_EQ(Audio::GetMusicPosition(), 0);
    silence = nullptr;
    while (Audio::GetMusicPosition() == 0) Pass(0.02);
    EXPECT_LT(Audio::GetMusicPosition(), 1);
}

TEST_F(AudioControllerTest, AnimationEventsPlaySoundsAndCallTheirListeners) {
    auto& object = Engine::SceneObject::Instantiate(*Engine::Templates::Parse(R"(
        <object>
            <AnimationHelper>
                <events>
                    <event><call target="." call="PlaySoundEffect" argument="AddCoin"/></event>
                    <event><call target="." call="PlaySoundEffectIndex5" argument="UIButton"/></event>
                </events>
            </AnimationHelper>
        </object>)"));
    EXPECT_TRUE(object.SendMessage("PlayRandomSoundEffect", "GetStar"));
    EXPECT_EQ(GetAudio().GetCurrentSoundEffect(), GetStar);
    for (const auto& [index, heard] : {std::pair{"0", AddCoin}, {"7", UIButton}, {"-1", AddCoin}}) {
        object.SendMessage("CallAttachedEvent", index);
        EXPECT_EQ(GetAudio().GetCurrentSoundEffect(), heard) << index;
    }
}

TEST_F(AudioControllerTest, FireworkPlaysItsSounds) {
    const auto firework = Engine::SceneObject::Instantiate(*Engine::Templates::Parse(R"(
        <object>
            <ParticleEmitter rate="0" lifetime="0.5"/>
            <Firework shootSound="StarMoveIn" explosionSound="FireWorksSingle" crackleSound="AddCoin"/>
        </object>)")).GetComponent<Firework>();
    EXPECT_EQ(firework->GetGlobalVolumeModifier(), 1);
    firework->Play();
    EXPECT_EQ(GetAudio().GetCurrentSoundEffect(), StarMoveIn);
    Pass(0.6);
    EXPECT_EQ(GetAudio().GetCurrentSoundEffect(), FireWorksSingle);
    Pass(0.25);
    EXPECT_EQ(GetAudio().GetCurrentSoundEffect(), AddCoin);
}

}  // namespace
}  // namespace Corvex
