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

// Plays the game's sounds and music. Sounds are named after what happens in the game:
//
//     AudioController::GetInstance().PlayAudio(SoundEffectType::GetStar, 1, starIndex);
//
// A sound may have several clips, and `clipIndex` chooses one of them. If `clipIndex` is too high, the last clip is played. The
// first `startOffset` seconds of the clip are skipped.
class AudioController : public Engine::Component {
public:
    using Source = Engine::Audio::Voice;   // identifies a playing sound; 0 if there is none

    static AudioController& GetInstance();   // created on first use, and kept across scenes
    static bool IsNull() { return !instance; }

    Source PlayAudio(SoundEffectType type, float pitch = 1, int clipIndex = 0, float volume = 1, float startOffset = 0,
                     bool loop = false);
    void PlayRandomAudio(SoundEffectType type, float pitch = 1, float volume = 1);
    void PlayAudioDelayed(SoundEffectType type, float delay, float pitch = 1, int clipIndex = 0, float volume = 1,
                          float startOffset = 0);
    void PlayRandomAudioDelayed(SoundEffectType type, float delay, float pitch = 1, float volume = 1);
    void StopAudio(SoundEffectType type, int clipIndex = 0);
    SoundEffectType GetCurrentSoundEffect() const { return currentSoundEffectType; }   // the latest; None as soon as any has ended

    // Play the sounds of buttons and popups (PU). If a popup opens within 0.3 seconds after a button was pressed, the popup
    // makes no sound.
    Source PlayButtonSound(SoundEffectType type, float pitch = 1, int clipIndex = 0, float volume = 1, float startOffset = 0);
    Source PlayPUSound(SoundEffectType type, float pitch = 1, int clipIndex = 0, float volume = 1, float startOffset = 0);

    // The menu music continues where it was faded out. The game music starts from the beginning.
    void FadeInMenuMusic();
    void FadeOutMenuMusic();
    void FadeInGameMusic();
    void FadeInMusic();
    void FadeOutMusic();

    // The player's settings. Sounds and music are enabled until the settings are loaded.
    bool GetSoundEnabled() const;
    void SetSoundEnabled(bool enabled);   // doesn't stop sounds that already play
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
    std::ptrdiff_t CountJustBegun(const Engine::AudioClipRef& clip) const;
    void RemoveAfterEnd(Source source, const Engine::AudioClipRef& clip);
    void Remove(Source source);
    void OnSilenceChanged(bool isSilent);
    Engine::AudioClipRef FindClip(SoundEffectType type, int clipIndex) const;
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
    Engine::RunningRoutine popupSoundBlock;   // popups make no sound while this is running

    float musicVolume = 0;
    float menuResumePosition = 0;   // where the menu music was faded out, in seconds
    Engine::RunningRoutine musicVolumeChange;
    std::optional<MusicType> playingMusic;
    Engine::RunningRoutine nextMusic;   // starts the next music when the current one has faded out
};

}  // namespace Corvex
