#include "engine/audio/Audio.h"

#include <al.h>
#include <alc.h>
#include <alext.h>
#include <sndfile.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <future>
#include <map>
#include <vector>

#include "engine/audio/MusicStream.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Worker.h"
#include "engine/platform/Resources.h"
#include "engine/scene/World.h"

namespace Engine {

// A sound file. It is decoded on a worker thread when it is played for the first time.
struct AudioClip {
    std::string path;
    float length = 0;   // seconds
    mutable bool isDecodeQueued = false;
    mutable std::atomic<ALuint> buffer = 0;   // 0 until the file is decoded
};

namespace {

constexpr std::string_view endings[] = {".ogg", ".flac", ".wav"};

// Reads all samples of a sound file. Stores its format in `info`. Returns no samples if the file can't be read.
std::vector<short> ReadSamples(const std::string& path, SF_INFO& info) {
    SNDFILE* file = sf_open(path.c_str(), SFM_READ, &info);
    if (!file) {
        Log::Error("{}: {}", path, sf_strerror(nullptr));
        return {};
    }
    std::vector<short> samples(static_cast<std::size_t>(info.frames) * info.channels);
    const auto readFrames = sf_readf_short(file, samples.data(), info.frames);
    samples.resize(static_cast<std::size_t>(readFrames) * info.channels);   // a damaged file may have less than it promises
    sf_close(file);
    return samples;
}

// Called when a sound is played for the first time. Reads its file, and copies it to a buffer of OpenAL, the library that plays
// sounds. Runs on a worker thread, because it would delay a frame.
void Decode(const AudioClip& clip) {
    SF_INFO info{};
    const std::vector<short> samples = ReadSamples(clip.path, info);
    // A sound whose file can't be read gets an empty buffer. Without one, the game would wait for this sound forever.
    ALuint buffer = 0;
    alGenBuffers(1, &buffer);
    alBufferData(buffer, info.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
                 static_cast<ALsizei>(samples.size() * sizeof(short)), info.samplerate);
    clip.buffer = buffer;   // from now on, the main thread can begin the sound
}

// The opened sound device. Without a sound card, this is a loopback device, whose output is discarded. PassSilence()
// advances the loopback device with the game's clock, so that sounds still end on time.
struct Output {
    static constexpr int loopbackRate = 8000;
    ALCdevice *device = nullptr, *loopback = nullptr;   // the sound card or the loopback device; the other pointer is null

    // Opens the sound card. If there is none, opens a loopback device instead, so that sounds still end on time.
    static Output Open() {
        Output output{.device = alcOpenDevice(nullptr)};
        if (output.device) {
            alcMakeContextCurrent(alcCreateContext(output.device, nullptr));
            return output;
        }
        static const auto open =
            reinterpret_cast<LPALCLOOPBACKOPENDEVICESOFT>(alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
        output.loopback = open(nullptr);
        const ALCint form[] = {ALC_FORMAT_CHANNELS_SOFT, ALC_MONO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_SHORT_SOFT,
                               ALC_FREQUENCY, loopbackRate, 0};
        alcMakeContextCurrent(alcCreateContext(output.loopback, form));
        return output;
    }

    // Closes the sound card, or the loopback device that replaces it.
    void Close() const {
        ALCcontext* context = alcGetCurrentContext();
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(context);
        alcCloseDevice(device ? device : loopback);
    }
};

// Opens the sound device in the background. Closes it when the program ends, because the sound library would otherwise
// report an error.
//
// Call GetOpening() before GetWorker(). Static objects are destroyed in reverse order, so the worker thread then ends
// before the device is closed.
class Opening {
public:
    Opening() {
        constexpr bool overwrites = false;   // the player's own ALSOFT_CONF takes precedence
        if (const auto path = Resources::Find("settings/openal.conf")) setenv("ALSOFT_CONF", path->c_str(), overwrites);
        output = std::async(std::launch::async, &Output::Open);
    }
    ~Opening() { output.get().Close(); }

    std::shared_future<Output> output;
};

const Opening& GetOpening() {
    static const Opening opening;
    return opening;
}

// Waits until the sound device is open.
const Output& GetOutput() { return GetOpening().output.get(); }

struct PlayingVoice {
    Audio::Voice id = 0;
    ALuint source = 0;
    AudioClipRef clip;
    float startOffset = 0;
    double startsAt = 0;
    bool isWaiting = true;   // true until the delay is over and the clip is decoded

    // Called in each frame until the sound can be heard. That may take some frames, because of its delay and because the file is
    // decoded.
    void Begin() {
        const bool isDecoded = clip && clip->buffer;
        const bool isDue = startsAt <= Clock::GetUnscaledTime();
        if (!isWaiting || !isDecoded || !isDue) return;
        isWaiting = false;
        alSourcei(source, AL_BUFFER, static_cast<ALint>(clip->buffer));
        // OpenAL only accepts offsets before the end of the sound.
        alSourcef(source, AL_SEC_OFFSET, std::clamp(startOffset, 0.0f, std::max(0.0f, clip->length - 0.001f)));
        alSourcePlay(source);
    }
};

// The position of the music if there is no sound card. It advances with the game's clock.
struct SilentMusic {
    AudioClipRef clip;
    float start = 0;
    double since = 0;

    float GetPosition() const {
        return clip ? std::fmod(start + static_cast<float>(Clock::GetUnscaledTime() - since), clip->length) : start;
    }
};

class Player {
public:
    static Player& Get() {
        static auto& player = *new Player;
        return player;
    }

    // In OpenAL, the library that plays sounds, each sound needs a "source" while it can be heard. Returns a source for another
    // sound, usually one that an earlier sound has used. Returns 0 if the device can't play more sounds at the same time.
    ALuint TakeSource() {
        if (freeSources.empty()) return CreateSource();
        const ALuint source = freeSources.back();
        freeSources.pop_back();
        return source;
    }

    // Creates a source, with which the library OpenAL can play one sound at a time. Returns 0 if the device has no more sources.
    static ALuint CreateSource() {
        ALuint source = 0;
        alGetError();   // forgets earlier errors, so that the next call only returns an error of alGenSources()
        alGenSources(1, &source);
        return alGetError() == AL_NO_ERROR ? source : 0;
    }

    // Stopping a sound that can still be heard causes a click. So this function mutes the sound, which OpenAL does
    // gradually, and stops it 20 ms later.
    void Stop(PlayingVoice& voice) {
        alSourcef(voice.source, AL_GAIN, 0);
        stopping.push_back({voice.source, Clock::GetUnscaledTime() + stopLength});
        std::erase_if(voices, [id = voice.id](const PlayingVoice& each) { return each.id == id; });
    }

    void Release(ALuint source) {
        alSourceStop(source);
        alSourcei(source, AL_BUFFER, 0);
        freeSources.push_back(source);
    }

    PlayingVoice* Find(Audio::Voice id) {
        const auto found = std::ranges::find(voices, id, &PlayingVoice::id);
        return found == voices.end() ? nullptr : &*found;
    }

    // Called in each frame. Begins sounds that are due, and releases the sources of those that have ended. In OpenAL, each sound
    // needs a source while it can be heard, and there is only a limited number of them.
    void Update() {
        if (output.loopback) PassSilence();   // there is no sound card, but sounds must still end on time
        for (auto& voice : voices) voice.Begin();   // does nothing if the sound has already begun, or isn't due yet
        UpdateMusic(static_cast<float>(Clock::GetUnscaledDelta()));
        std::erase_if(voices, [this](const PlayingVoice& voice) {
            ALint state = 0;
            alGetSourcei(voice.source, AL_SOURCE_STATE, &state);
            const bool hasEnded = !voice.isWaiting && state == AL_STOPPED;
            if (hasEnded) Release(voice.source);
            return hasEnded;
        });
        // The game has stopped these sounds early. To avoid a click, they first became silent, which takes a moment.
        std::erase_if(stopping, [this](const Stopping& voice) {
            const bool isSilent = Clock::GetUnscaledTime() >= voice.end;
            if (isSilent) Release(voice.source);
            return isSilent;
        });
    }

    void DecodeIfNew(const AudioClipRef& clip) {
        if (!std::exchange(clip->isDecodeQueued, true)) GetWorker().Run([clip] { Decode(*clip); });
    }

    // Replaces the music, while the old music fades out. If `clip` is null, no new music begins.
    void PlayMusic(const AudioClipRef& clip, float position) {
        if (music) {
            music->SetVolume(0);
            leavingMusic.push_back(std::exchange(music, nullptr));
        }
        silentMusic = {clip, position, Clock::GetUnscaledTime()};   // for GetMusicPosition(), if there is no sound card
        if (!clip || !output.device) return;
        music = std::make_shared<MusicStream>(clip->path, clip->length, position);
        ApplyMusicVolume();
        FillMusic();
    }
    float GetMusicPosition() const { return music ? music->GetPosition() : silentMusic.GetPosition(); }

    std::map<std::string, AudioClipRef> clips;
    std::vector<PlayingVoice> voices;
    std::vector<ALuint> freeSources;
    Audio::Voice lastId = 0;

    std::shared_ptr<MusicStream> music;
    float musicVolume = 1;
    bool isMusicMuted = false;

    void ApplyMusicVolume() {
        if (music) music->SetVolume(isMusicMuted ? 0 : musicVolume);
    }

private:
    struct Stopping {
        ALuint source;
        double end;
    };
    static constexpr double stopLength = 0.02;

    static Worker& GetWorker() {
        static Worker worker;   // its destructor waits until all jobs are done
        return worker;
    }

    // Called in each frame. Fades in the current music, fades out earlier music, and loads the next part of the file when it is
    // due.
    void UpdateMusic(float seconds) {
        if (music) music->Update(seconds);
        std::erase_if(leavingMusic, [=](const auto& each) {
            // Music is deleted one frame after its volume has reached 0. OpenAL, the library that plays it, still lowers the volume
            // during that frame, and the player would hear a click if the music ended before.
            const bool wasMutedInLastFrame = !each->IsHeard();
            each->Update(seconds);
            return wasMutedInLastFrame;
        });
        if (music && Clock::GetUnscaledTime() >= musicDueAt) FillMusic();
    }

    void FillMusic() {
        musicDueAt = Clock::GetUnscaledTime() + 0.25;
        GetWorker().Run([music = music] { music->Fill(); });
    }

    // Without a sound card, sounds must still end on time. So this lets OpenAL calculate them for the length of a frame, and
    // ignores the result.
    void PassSilence() {
        static const auto render =
            reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(nullptr, "alcRenderSamplesSOFT"));
        std::vector<short> samples(static_cast<std::size_t>(Clock::GetUnscaledDelta() * Output::loopbackRate));
        render(output.loopback, samples.data(), static_cast<ALCsizei>(samples.size()));
    }

    const Output output = GetOutput();
    std::vector<std::shared_ptr<MusicStream>> leavingMusic;   // earlier music that is still fading out
    std::vector<Stopping> stopping;
    SilentMusic silentMusic;
    double musicDueAt = 0;   // when to load the next part of the music

    Player() {
        World::Get().animationPhase.Add([this] { Update(); });
    }
};

// Only reads the length of a sound. The file is decoded when the sound is played for the first time.
AudioClipRef OpenClip(const std::string& path) {
    SF_INFO info{};
    SNDFILE* file = sf_open(path.c_str(), SFM_READ, &info);
    if (!file) {
        Log::Error("{}: {}", path, sf_strerror(nullptr));
        return nullptr;
    }
    sf_close(file);
    auto clip = std::make_shared<AudioClip>();
    clip->path = path;
    clip->length = static_cast<float>(info.frames) / static_cast<float>(info.samplerate);
    return clip;
}

}  // namespace

void Audio::Open() { GetOpening(); }

// Returns a sound from assets/sounds. If it is missing, returns null, and logs an error for the first call with this name.
AudioClipRef Audio::FindClip(const std::string& name) {
    const auto [known, isNew] = Player::Get().clips.try_emplace(name);
    if (!isNew) return known->second;
    for (const auto ending : endings) {
        const auto path = Resources::Find("sounds/" + name + std::string(ending));
        if (path) return known->second = OpenClip(*path);
    }
    Log::Error("there is no sound {}", name);
    return nullptr;
}

float Audio::GetLength(const AudioClipRef& clip) { return clip ? clip->length : 0; }

// Plays a sound. Returns a number for Stop() and IsPlaying(), or 0 if it can't be played, for example because there are too many
// sounds.
Audio::Voice Audio::Play(const AudioClipRef& clip, const SoundSettings& settings) {
    Player& player = Player::Get();
    const ALuint source = clip ? player.TakeSource() : 0;
    if (!source) return 0;
    alSourcef(source, AL_PITCH, std::clamp(settings.pitch, 0.05f, 8.0f));
    alSourcef(source, AL_GAIN, std::clamp(settings.volume, 0.0f, 1.0f));
    alSourcei(source, AL_LOOPING, settings.loops);
    player.DecodeIfNew(clip);   // on a worker thread
    const double startsAt = Clock::GetUnscaledTime() + settings.delay;
    player.voices.push_back({++player.lastId, source, clip, settings.startOffset, startsAt});
    player.voices.back().Begin();   // if the clip isn't decoded yet, or there is a delay, a later frame does this
    return player.lastId;
}

void Audio::Stop(Voice voice) {
    Player& player = Player::Get();
    if (auto* found = player.Find(voice)) player.Stop(*found);
}

bool Audio::IsPlaying(Voice voice) { return Player::Get().Find(voice) != nullptr; }

void Audio::PlayMusic(const AudioClipRef& clip, float position) { Player::Get().PlayMusic(clip, position); }
float Audio::GetMusicPosition() { return Player::Get().GetMusicPosition(); }

void Audio::SetMusicVolume(float volume) {
    Player::Get().musicVolume = std::clamp(volume, 0.0f, 1.0f);
    Player::Get().ApplyMusicVolume();
}

void Audio::SetMusicMuted(bool muted) {
    Player::Get().isMusicMuted = muted;
    Player::Get().ApplyMusicVolume();
}

// Called when the window is minimized or shown again. Pauses or resumes all sounds and the music.
void Audio::SetPaused(bool paused) {
    const Output& output = GetOutput();
    if (!output.device) return;   // without a sound card, nothing can be heard
    // Pausing is an extension of OpenAL, so its functions must be looked up by name. They always exist in OpenAL Soft, the library
    // that the game uses.
    static const auto pause = reinterpret_cast<LPALCDEVICEPAUSESOFT>(alcGetProcAddress(nullptr, "alcDevicePauseSOFT"));
    static const auto resume = reinterpret_cast<LPALCDEVICERESUMESOFT>(alcGetProcAddress(nullptr, "alcDeviceResumeSOFT"));
    if (paused) {
        pause(output.device);
    } else {
        resume(output.device);
    }
}

bool FieldText<AudioClipRef>::Read(const FieldSource& source, AudioClipRef& value) {
    value = source.text.empty() ? nullptr : Audio::FindClip(std::string(source.text));
    return value || source.text.empty();
}

}  // namespace Engine
