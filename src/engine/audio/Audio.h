#pragma once

#include <memory>
#include <string>

#include "engine/scene/Fields.h"

namespace Engine {

struct AudioClip;   // a sound from assets/sounds

using AudioClipRef = std::shared_ptr<const AudioClip>;

struct SoundSettings {
    float pitch = 1;
    float volume = 1;
    float delay = 0;         // seconds
    float startOffset = 0;   // seconds to skip at the beginning of the clip
    bool loops = false;
};

// Plays sounds, and one piece of music at a time. Without a sound card, all functions work as usual, but nothing is
// heard.
class Audio {
public:
    using Voice = std::uint64_t;   // a sound that is playing; 0 if it couldn't be played

    static void Open();   // opens the sound device in the background, so that the first sound doesn't delay a frame

    static AudioClipRef FindClip(const std::string& name);
    static float GetLength(const AudioClipRef& clip);

    static Voice Play(const AudioClipRef& clip, const SoundSettings& settings = {});
    static void Stop(Voice voice);
    static bool IsPlaying(Voice voice);

    static void PlayMusic(const AudioClipRef& clip, float position = 0);   // loops; a null clip stops the music
    static float GetMusicPosition();
    static void SetMusicVolume(float volume);
    static void SetMusicMuted(bool muted);

    static void SetPaused(bool paused);   // pauses all sounds and the music
};

template <>
struct FieldText<AudioClipRef> {
    static bool Read(const FieldSource& source, AudioClipRef& value);
};

}  // namespace Engine
