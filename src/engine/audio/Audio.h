#pragma once

#include <memory>
#include <string>

#include "engine/scene/Fields.h"

namespace Engine {

struct AudioClip;   // of assets/sounds, by its name

using AudioClipRef = std::shared_ptr<const AudioClip>;

struct SoundSettings {
    float pitch = 1;
    float volume = 1;
    float delay = 0;         // seconds
    float startOffset = 0;   // seconds within the clip
    bool loops = false;
};

// Any number of voices at once, and one for music. Without a sound card everything runs on in silence.
class Audio {
public:
    using Voice = std::uint64_t;   // 0: none

    static void Open();   // ahead of the first sound and beside the frames, since it would hold up one

    static AudioClipRef FindClip(const std::string& name);
    static float GetLength(const AudioClipRef& clip);

    static Voice Play(const AudioClipRef& clip, const SoundSettings& settings = {});
    static void Stop(Voice voice);
    static bool IsPlaying(Voice voice);

    static void PlayMusic(const AudioClipRef& clip, float position = 0);   // loops
    static float GetMusicPosition();
    static void SetMusicVolume(float volume);
    static void SetMusicMuted(bool muted);

    static void SetPaused(bool paused);   // with the whole game
};

template <>
struct FieldText<AudioClipRef> {
    static bool Read(const FieldSource& source, AudioClipRef& value);
};

}  // namespace Engine
