#pragma once

#include <map>
#include <optional>
#include <vector>

#include "engine/audio/Audio.h"
#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/words/SoundEffectType.h"

namespace Corvex {

enum class MusicType : int { Menu, Game };

// Plays the game's sounds, named by what happens, and its two pieces of music, as far as the player wants to hear them:
//
//     AudioController::GetInstance().PlayAudio(SoundEffectType::GetStar, 1, starIndex);
//
// A sound may have several clips; an index beyond the last one plays the last.
class AudioController : public Engine::Component {
public:
    using Source = Engine::Audio::Voice;   // what plays a sound; 0 when nothing does

    static AudioController& GetInstance();   // made on first use, and kept across scenes
    static bool IsNull() { return !instance; }

    Source PlayAudio(SoundEffectType type, float pitch = 1, int index = 0, float volume = 1, float time = 0,
                     bool loop = false);   // from `time` seconds into the clip
    void PlayRandomAudio(SoundEffectType type, float pitch = 1, float volume = 1);
    void PlayAudioDelayed(SoundEffectType type, float delay, float pitch = 1, int index = 0, float volume = 1,
                          float time = 0);
    void PlayRandomAudioDelayed(SoundEffectType type, float delay, float pitch = 1, float volume = 1);
    void StopAudio(SoundEffectType type, int index = 0);
    SoundEffectType GetCurrentSoundEffect() const { return currentSoundEffectType; }   // the latest, until it is over

    // A popup that opens right after a button was pressed is silent, for the button's click has told it.
    Source PlayButtonSound(SoundEffectType type, float pitch = 1, int index = 0, float volume = 1, float time = 0);
    Source PlayPUSound(SoundEffectType type, float pitch = 1, int index = 0, float volume = 1, float time = 0);

    // The menu's music goes on where it was faded out, that of a level begins anew.
    void FadeInMenuMusic();
    void FadeOutMenuMusic();
    void FadeInGameMusic();
    void FadeInMusic();
    void FadeOutMusic();

    // The player's switches, which are saved with his settings. Without these, everything is heard.
    bool GetSoundEnabled() const;
    void SetSoundEnabled(bool enabled);   // what already plays goes on
    bool GetMusicEnabled() const;
    void SetMusicEnabled(bool enabled);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    struct AudioObject {
        SoundEffectType type = SoundEffectType::None;
        std::vector<Engine::AudioClipRef> sounds;

        void Describe(Engine::Fields& fields);
    };
    struct MusicObject {
        MusicType type = MusicType::Menu;
        Engine::AudioClipRef music;

        void Describe(Engine::Fields& fields);
    };
    struct PlayingSound {
        Engine::AudioClipRef clip;
        Source source;
        double begin;   // in unscaled time
    };

    Source PlayPitchedAudio(SoundEffectType type, const Engine::AudioClipRef& clip,
                            Engine::SoundSettings settings);
    bool HasJustBegunTwice(const Engine::AudioClipRef& clip) const;
    void Remove(Source source);
    Engine::AudioClipRef FindClip(SoundEffectType type, int index) const;
    int PickClip(SoundEffectType type) const;

    void ChangeMusic(MusicType type, float volume);
    void PlayMusic(MusicType type, float position);
    void SetMusicVolume(float volume);
    void StartVolumeChange(float target, CommandLibrary::CommandDo endAction = {});

    static Engine::Handle<AudioController> instance;

    std::vector<AudioObject> soundsList;
    std::vector<MusicObject> musicList;
    float volumeMenu = 0, volumeInGame = 0;

    std::map<SoundEffectType, std::vector<Engine::AudioClipRef>> soundsToUse;
    std::map<MusicType, Engine::AudioClipRef> musicToUse;

    std::vector<PlayingSound> playing;
    SoundEffectType currentSoundEffectType = SoundEffectType::None;
    Engine::RunningRoutine puSoundBlock;   // popups are silent while it runs

    float musicVolume = 0;
    float lastMenuPosition = 0;   // seconds
    Engine::RunningRoutine musicVolumeChange;
    std::optional<MusicType> playingMusic;
    Engine::RunningRoutine nextMusic;   // waits until the present piece has faded out
};

}  // namespace Corvex
