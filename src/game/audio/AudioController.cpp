#include "game/audio/AudioController.h"

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/Silence.h"
#include "game/foundation/commands/CommandQueueExtension.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/Logger.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using Assertions::Assert;
using CommandLibrary::Commands;
using Engine::Audio;
using Engine::Clock;

namespace {

constexpr float musicChangeDuration = 1;
constexpr double popupSoundBlockDuration = 0.3;
constexpr double minSoundInterval = 0.06;   // sounds that start within this time are heard as one
constexpr float fastForwardVolume = 0.5f;

// Converts a list into a map. The list must have exactly one entry for each type.
template <class Type, class Entry, class Value>
void FillMapByType(const std::vector<Entry>& list, Value Entry::* value, std::map<Type, Value>& byType) {
    for (const auto& [type, name] : Engine::GetEnumNames<Type>()) {
        Assert::AreEqual(1, std::ranges::count(list, type, &Entry::type), name);
    }
    for (const Entry& entry : list) byType.emplace(entry.type, entry.*value);
}

UserSettings* FindSettings() {
    if (DataFramework::IsNull()) return nullptr;
    const auto userData = DataFramework::Get<UserDataBehaviour>();
    return userData ? &userData->GetSettings() : nullptr;
}

CommandLibrary::Holders silence;

}  // namespace

CommandLibrary::Token SilenceGame() { return silence.Hold(); }

REGISTER_COMPONENT(AudioController)

Engine::Handle<AudioController> AudioController::instance;

AudioController& AudioController::GetInstance() {
    if (!instance) Engine::SceneObject::Instantiate("AudioController").KeepAcrossScenes();   // OnCreate() sets `instance`
    return *instance;
}

void AudioController::AudioObject::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, type, sounds);
}

void AudioController::MusicObject::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, type, music);
}

void AudioController::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, soundsList, musicList, volumeMenu, volumeInGame);
}

// Prepares the sounds and the music, which the template AudioController.xml lists.
void AudioController::OnCreate() {
    instance = this;
    FillMapByType(soundsList, &AudioObject::sounds, soundsToUse);
    FillMapByType(musicList, &MusicObject::music, musicToUse);
    Assert::IsTrue(volumeMenu > 0 && volumeMenu <= 1, "volumeMenu > 0 && volumeMenu <= 1");
    Assert::IsTrue(volumeInGame > 0 && volumeInGame <= 1, "volumeInGame > 0 && volumeInGame <= 1");
    SetMusicVolume(volumeMenu);
    // A video with sound silences the game while the player watches it.
    silence.changed = [self = Engine::Handle(this)](bool isSilent) {
        if (self) self->OnSilenceChanged(isSilent);
    };
}

// Called when a video with sound begins, and when it is over. The music is interrupted, and goes on after the video. All other
// sounds end at once.
void AudioController::OnSilenceChanged(bool isSilent) {
    // During the video, PlayMusic() only keeps the position.
    if (playingMusic) PlayMusic(*playingMusic, Audio::GetMusicPosition());
    if (!isSilent) return;
    for (const PlayingSound& sound : playing) Audio::Stop(sound.source);
}

// Plays one of a sound's clips, and skips its first `startOffset` seconds. Returns 0 if nothing is played.
AudioController::Source AudioController::PlayAudio(SoundEffectType type, float pitch, int clipIndex, float volume,
                                                   float startOffset, bool loop) {
    if (!GetSoundEnabled() || silence.IsHeld()) return 0;
    if (const auto clip = FindClip(type, clipIndex)) {
        return PlayPitchedAudio(type, clip, {.pitch = pitch, .volume = volume, .startOffset = startOffset, .loops = loop});
    }
    if (!CredentialsObject::GetData().IsProduction()) {
        Logger::Log(Logger::LogCode::AudioNotAssigned,
                    "Trying to play SFX that has no file asigned. SoundEffectType Type:" + Engine::ToName(type));
    }
    return 0;
}

// Plays a sound. `clip` is the recording, and `type` says for what the game uses it. Returns a number by which the sound can be
// stopped, or 0 if it isn't played.
AudioController::Source AudioController::PlayPitchedAudio(SoundEffectType type, const Engine::AudioClipRef& clip,
                                                          Engine::SoundSettings settings) {
    const bool isFastForward = Clock::GetScale() > TimeHelper::GetBaseScale();
    if (isFastForward) {   // sounds that normally follow one another start almost together, which would be too loud
        if (CountJustBegun(clip) >= 2) return 0;
        settings.volume *= fastForwardVolume;
    }
    currentSoundEffectType = type;
    const Source source = Audio::Play(clip, settings);
    playing.push_back({clip, source, Clock::GetUnscaledTime()});
    if (!settings.loops) RemoveAfterEnd(source, clip);
    return source;
}

// Removes a sound from the list of playing sounds after its clip has ended.
void AudioController::RemoveAfterEnd(Source source, const Engine::AudioClipRef& clip) {
    const auto remove = Commands::Do([this, source] {
        Remove(source);
        // A later sound may still be playing. That doesn't matter, because GetCurrentSoundEffect() only helps to avoid noise.
        currentSoundEffectType = SoundEffectType::None;
    });
    const auto longestDuration = 2 * Audio::GetLength(clip);   // a clip takes longer if its pitch is lowered
    Commands::RunOnUnscaled(Commands::Delayed(longestDuration, remove), *this);
}

std::ptrdiff_t AudioController::CountJustBegun(const Engine::AudioClipRef& clip) const {
    const auto hasJustBegun = [&](const PlayingSound& sound) {
        return sound.clip == clip && Clock::GetUnscaledTime() - sound.begin < minSoundInterval;
    };
    return std::ranges::count_if(playing, hasJustBegun);
}

void AudioController::PlayRandomAudio(SoundEffectType type, float pitch, float volume) {
    PlayAudio(type, pitch, PickClip(type), volume);
}

// Plays one of a sound's clips after `delay` seconds. Skips the first `startOffset` seconds of the clip.
void AudioController::PlayAudioDelayed(SoundEffectType type, float delay, float pitch, int clipIndex, float volume,
                                       float startOffset) {
    if (!GetSoundEnabled()) return;
    const auto play = Commands::Do([=, this] { PlayAudio(type, pitch, clipIndex, volume, startOffset); });
    Commands::RunOn(Commands::Delayed(delay, play), *this);
}

void AudioController::PlayRandomAudioDelayed(SoundEffectType type, float delay, float pitch, float volume) {
    PlayAudioDelayed(type, delay, pitch, PickClip(type), volume);
}

void AudioController::StopAudio(SoundEffectType type, int clipIndex) {
    const auto clip = FindClip(type, clipIndex);
    const auto found = std::ranges::find(playing, clip, &PlayingSound::clip);
    if (found != playing.end()) Remove(found->source);
}

void AudioController::Remove(Source source) {
    Audio::Stop(source);
    std::erase_if(playing, [=](const PlayingSound& sound) { return sound.source == source; });
}

Engine::AudioClipRef AudioController::FindClip(SoundEffectType type, int clipIndex) const {
    const auto sounds = soundsToUse.find(type);
    if (sounds == soundsToUse.end() || sounds->second.empty()) return nullptr;
    return sounds->second[std::clamp(clipIndex, 0, static_cast<int>(sounds->second.size()) - 1)];
}

int AudioController::PickClip(SoundEffectType type) const {
    const auto sounds = soundsToUse.find(type);
    return sounds == soundsToUse.end() ? 0 : Engine::Random::Range(0, static_cast<int>(sounds->second.size()));
}

// Plays the sound of a button. A popup that opens within the next 0.3 seconds then makes no sound, see PlayPUSound(). That time is
// unscaled, because a tap can also speed up an animation.
AudioController::Source AudioController::PlayButtonSound(SoundEffectType type, float pitch, int clipIndex, float volume,
                                                         float startOffset) {
    popupSoundBlock.Stop();
    popupSoundBlock = Commands::RunOnUnscaled(Commands::WaitForSeconds(popupSoundBlockDuration), *this);
    return PlayAudio(type, pitch, clipIndex, volume, startOffset);
}

// Plays the sound of a popup (PU), unless the player has just heard the button that opened it. If popups close together, only the
// first one makes a sound.
AudioController::Source AudioController::PlayPUSound(SoundEffectType type, float pitch, int clipIndex, float volume,
                                                     float startOffset) {
    const bool isSilent = popupSoundBlock.IsRunning() || CountJustBegun(FindClip(type, clipIndex)) > 0;
    return isSilent ? 0 : PlayAudio(type, pitch, clipIndex, volume, startOffset);
}

void AudioController::FadeInMenuMusic() { ChangeMusic(MusicType::Menu, volumeMenu); }

void AudioController::FadeOutMenuMusic() {
    StartVolumeChange(0, [this] { menuResumePosition = Audio::GetMusicPosition(); });
}

void AudioController::FadeInGameMusic() { ChangeMusic(MusicType::Game, volumeInGame); }

// There are two pieces of music: one for the menu, and one for the levels. Fades in the given one. If the player still hears the
// other one, fades that out first.
void AudioController::ChangeMusic(MusicType type, float volume) {
    nextMusic.Stop();   // an earlier change that is still waiting for the other music to end
    const auto fadeIn = [this, type, volume] {
        if (playingMusic != type) SetMusicVolume(0);
        // After a fade-out, music plays on at volume 0. So the menu music goes back to where the player has last heard it.
        PlayMusic(type, type == MusicType::Menu ? menuResumePosition : 0);
        StartVolumeChange(volume);
    };
    const bool isOtherMusicHeard = playingMusic && playingMusic != type && musicVolume > 0;
    if (!isOtherMusicHeard) return fadeIn();
    if (playingMusic == MusicType::Menu) menuResumePosition = Audio::GetMusicPosition();
    StartVolumeChange(0);
    nextMusic = Commands::RunOnUnscaled(Commands::Delayed(musicChangeDuration, fadeIn), *this);
}

void AudioController::FadeInMusic() { StartVolumeChange(volumeInGame); }
void AudioController::FadeOutMusic() { StartVolumeChange(0); }

// Plays this music from `position` on, in seconds. While the game is silenced, for example by a video, the music stops. But its
// position is kept, so that it can continue there.
void AudioController::PlayMusic(MusicType type, float position) {
    playingMusic = type;
    const auto music = musicToUse.find(type);
    const bool canPlay = music != musicToUse.end() && !silence.IsHeld();
    Audio::SetMusicMuted(!GetMusicEnabled());
    Audio::PlayMusic(canPlay ? music->second : nullptr, position);
}

void AudioController::SetMusicVolume(float volume) {
    musicVolume = volume;
    Audio::SetMusicVolume(volume);
}

// Fades the music to another volume within a second, and then calls `endAction`. Replaces a change that is still running. Takes as
// long as usual if the player speeds up an animation meanwhile.
void AudioController::StartVolumeChange(float target, CommandLibrary::CommandDo endAction) {
    musicVolumeChange.Stop();
    const CommandLibrary::Ref<float> volume([this] { return musicVolume; },
                                            [this](float value) { SetMusicVolume(value); });
    CommandLibrary::CommandQueue queue;
    queue.Enqueue(Commands::ChangeTo(volume, target, musicChangeDuration));
    if (endAction) queue.Enqueue(Commands::Do(endAction));
    musicVolumeChange = CommandLibrary::CommandQueueExtension::RunOnUnscaled(queue, *this);
}

bool AudioController::GetSoundEnabled() const {
    const UserSettings* settings = FindSettings();
    return !settings || settings->GetSoundEnabled();
}

void AudioController::SetSoundEnabled(bool enabled) {
    if (UserSettings* settings = FindSettings()) settings->SetSoundEnabled(enabled);
}

bool AudioController::GetMusicEnabled() const {
    const UserSettings* settings = FindSettings();
    return !settings || settings->GetMusicEnabled();
}

void AudioController::SetMusicEnabled(bool enabled) {
    if (UserSettings* settings = FindSettings()) settings->SetMusicEnabled(enabled);
    Audio::SetMusicMuted(!GetMusicEnabled());
}

}  // namespace Corvex
