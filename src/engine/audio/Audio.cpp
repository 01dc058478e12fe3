#include "engine/audio/Audio.h"

#include <al.h>
#include <alc.h>
#include <alext.h>
#include <sndfile.h>

#include <algorithm>
#include <map>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/platform/Resources.h"
#include "engine/scene/World.h"

namespace Engine {

struct AudioClip {
    ALuint buffer = 0;
    float length = 0;
};

namespace {

constexpr std::string_view endings[] = {".ogg", ".flac", ".wav"};

struct PlayingVoice {
    Audio::Voice id;
    ALuint source;
    double startsAt;   // still silent until then
};

class Player {
public:
    static Player& Get() {
        static auto& player = *new Player;
        return player;
    }

    ALuint TakeSource() {
        if (!free.empty()) {
            const ALuint source = free.back();
            free.pop_back();
            return source;
        }
        ALuint source = 0;
        alGetError();
        alGenSources(1, &source);
        return alGetError() == AL_NO_ERROR ? source : 0;   // the card's voices are used up
    }

    void Release(ALuint source) {
        alSourceStop(source);
        alSourcei(source, AL_BUFFER, 0);
        free.push_back(source);
    }

    PlayingVoice* Find(Audio::Voice id) {
        const auto found = std::ranges::find(voices, id, &PlayingVoice::id);
        return found == voices.end() ? nullptr : &*found;
    }

    void Update() {
        if (silence) PassSilence();
        for (auto& voice : voices) {
            if (voice.startsAt > 0 && voice.startsAt <= Clock::GetUnscaledTime()) {
                voice.startsAt = 0;
                alSourcePlay(voice.source);
            }
        }
        std::erase_if(voices, [this](const PlayingVoice& voice) {
            ALint state = 0;
            alGetSourcei(voice.source, AL_SOURCE_STATE, &state);
            const bool isOver = voice.startsAt == 0 && state == AL_STOPPED;
            if (isOver) Release(voice.source);
            return isOver;
        });
    }

    std::map<std::string, AudioClipRef> clips;
    std::vector<PlayingVoice> voices;
    std::vector<ALuint> free;
    Audio::Voice lastId = 0;

    ALuint music = 0;
    AudioClipRef musicClip;
    float musicVolume = 1;
    bool isMusicMuted = false;

    void ApplyMusicVolume() { alSourcef(music, AL_GAIN, isMusicMuted ? 0 : musicVolume); }

private:
    // Without a sound card voices still run and end, as far as the game's clock has gone on.
    void OpenSilence() {
        static const auto open = reinterpret_cast<LPALCLOOPBACKOPENDEVICESOFT>(alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
        silence = open(nullptr);
        const ALCint form[] = {ALC_FORMAT_CHANNELS_SOFT, ALC_MONO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_SHORT_SOFT,
                               ALC_FREQUENCY, silenceRate, 0};
        alcMakeContextCurrent(alcCreateContext(silence, form));
    }

    void PassSilence() {
        static const auto render = reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(nullptr, "alcRenderSamplesSOFT"));
        std::vector<short> samples(static_cast<std::size_t>(Clock::GetUnscaledDelta() * silenceRate));
        render(silence, samples.data(), static_cast<ALCsizei>(samples.size()));
    }

    static constexpr int silenceRate = 8000;
    ALCdevice* silence = nullptr;

    Player() {
        if (ALCdevice* device = alcOpenDevice(nullptr)) {
            alcMakeContextCurrent(alcCreateContext(device, nullptr));
        } else {
            OpenSilence();
        }
        alGenSources(1, &music);
        alSourcei(music, AL_LOOPING, AL_TRUE);
        World::Get().animationPhase.Add([this] { Update(); });
    }
};

AudioClipRef LoadClip(const std::string& path) {
    SF_INFO info{};
    SNDFILE* file = sf_open(path.c_str(), SFM_READ, &info);
    if (!file) {
        Log::Error("{}: {}", path, sf_strerror(nullptr));
        return nullptr;
    }
    std::vector<short> samples(static_cast<std::size_t>(info.frames) * info.channels);
    const auto frames = sf_readf_short(file, samples.data(), info.frames);
    sf_close(file);

    auto clip = std::make_shared<AudioClip>();
    clip->length = static_cast<float>(frames) / static_cast<float>(info.samplerate);
    alGenBuffers(1, &clip->buffer);
    alBufferData(clip->buffer, info.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
                 static_cast<ALsizei>(frames * info.channels * sizeof(short)), info.samplerate);
    return clip;
}

}  // namespace

AudioClipRef Audio::FindClip(const std::string& name) {
    const auto [known, isNew] = Player::Get().clips.try_emplace(name);
    if (!isNew) return known->second;
    for (const auto ending : endings) {
        const auto path = Resources::Find("sounds/" + name + std::string(ending));
        if (path) return known->second = LoadClip(*path);
    }
    Log::Error("there is no sound {}", name);
    return nullptr;
}

float Audio::GetLength(const AudioClipRef& clip) { return clip ? clip->length : 0; }

Audio::Voice Audio::Play(const AudioClipRef& clip, const SoundSettings& settings) {
    Player& player = Player::Get();
    const ALuint source = clip ? player.TakeSource() : 0;
    if (!source) return 0;
    alSourcei(source, AL_BUFFER, static_cast<ALint>(clip->buffer));
    alSourcef(source, AL_PITCH, std::clamp(settings.pitch, 0.05f, 8.0f));
    alSourcef(source, AL_GAIN, std::clamp(settings.volume, 0.0f, 1.0f));
    alSourcei(source, AL_LOOPING, settings.loops);
    alSourcef(source, AL_SEC_OFFSET, std::clamp(settings.startOffset, 0.0f, std::max(0.0f, clip->length - 0.001f)));
    player.voices.push_back({++player.lastId, source, 0});
    if (settings.delay > 0) {
        player.voices.back().startsAt = Clock::GetUnscaledTime() + settings.delay;
    } else {
        alSourcePlay(source);
    }
    return player.lastId;
}

void Audio::Stop(Voice voice) {
    Player& player = Player::Get();
    if (const auto* found = player.Find(voice)) {
        player.Release(found->source);
        std::erase_if(player.voices, [=](const PlayingVoice& each) { return each.id == voice; });
    }
}

void Audio::StopAll() {
    for (auto& voice : Player::Get().voices) Player::Get().Release(voice.source);
    Player::Get().voices.clear();
}

bool Audio::IsPlaying(Voice voice) { return Player::Get().Find(voice) != nullptr; }

void Audio::SetVolume(Voice voice, float volume) {
    if (const auto* found = Player::Get().Find(voice)) alSourcef(found->source, AL_GAIN, std::clamp(volume, 0.0f, 1.0f));
}

void Audio::SetPitch(Voice voice, float pitch) {
    if (const auto* found = Player::Get().Find(voice)) alSourcef(found->source, AL_PITCH, std::clamp(pitch, 0.05f, 8.0f));
}

void Audio::PlayMusic(const AudioClipRef& clip, float position) {
    Player& player = Player::Get();
    alSourceStop(player.music);
    player.musicClip = clip;
    if (!clip) return;
    alSourcei(player.music, AL_BUFFER, static_cast<ALint>(clip->buffer));
    alSourcef(player.music, AL_SEC_OFFSET, std::clamp(position, 0.0f, std::max(0.0f, clip->length - 0.001f)));
    player.ApplyMusicVolume();
    alSourcePlay(player.music);
}

void Audio::StopMusic() { PlayMusic(nullptr); }

float Audio::GetMusicPosition() {
    ALfloat seconds = 0;
    alGetSourcef(Player::Get().music, AL_SEC_OFFSET, &seconds);
    return seconds;
}

void Audio::SetMusicVolume(float volume) {
    Player::Get().musicVolume = std::clamp(volume, 0.0f, 1.0f);
    Player::Get().ApplyMusicVolume();
}

void Audio::SetMusicMuted(bool muted) {
    Player::Get().isMusicMuted = muted;
    Player::Get().ApplyMusicVolume();
}

void Audio::SetPaused(bool paused) {
    Player& player = Player::Get();
    const auto apply = [paused](ALuint source) {
        ALint state = 0;
        alGetSourcei(source, AL_SOURCE_STATE, &state);
        if (paused && state == AL_PLAYING) alSourcePause(source);
        if (!paused && state == AL_PAUSED) alSourcePlay(source);
    };
    for (auto& voice : player.voices) apply(voice.source);
    apply(player.music);
}

bool FieldText<AudioClipRef>::Read(const FieldSource& source, AudioClipRef& value) {
    value = source.text.empty() ? nullptr : Audio::FindClip(std::string(source.text));
    return value || source.text.empty();
}

}  // namespace Engine
