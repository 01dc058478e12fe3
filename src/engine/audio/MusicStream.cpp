#include "engine/audio/MusicStream.h"

#include <algorithm>
#include <cmath>

namespace Engine {
namespace {

constexpr std::size_t maxBuffers = 4;   // half a second each
constexpr float fadeLength = 0.1f;      // seconds from silence to full volume

}  // namespace

MusicStream::MusicStream(std::string path, float length, float position)
    : path(std::move(path)), length(length), start(std::fmod(position, length)) {
    alGenSources(1, &source);
    alSourcef(source, AL_GAIN, 0);
}

// Needs no lock: the worker thread doesn't use the music any more, because its job would keep the object alive.
MusicStream::~MusicStream() {
    alSourceStop(source);
    alDeleteSources(1, &source);
    alDeleteBuffers(static_cast<ALsizei>(buffers.size()), buffers.data());
    if (file) sf_close(file);
}

void MusicStream::Open() {
    file = sf_open(path.c_str(), SFM_READ, &info);
    if (file) sf_seek(file, static_cast<sf_count_t>(start * static_cast<float>(info.samplerate)), SEEK_SET);
}

// Keeps the next two seconds of the music ready, in four buffers of half a second. Called a few times a second. Runs on a worker
// thread, because decoding the file would delay a frame.
void MusicStream::Fill() {
    if (!file) Open();
    if (!file) return;   // the file can't be read
    std::vector<short> samples(static_cast<std::size_t>(info.samplerate / 2) * info.channels);   // half a second
    while (const ALuint buffer = TakeFree()) {   // 0 if all buffers are full
        const float partStart = static_cast<float>(sf_seek(file, 0, SEEK_CUR)) / static_cast<float>(info.samplerate);
        // The music is played in a loop: at the end of the file, Read() continues at its beginning.
        const bool hasSamples = Read(samples);
        if (!hasSamples) return;   // the file has no samples
        alBufferData(buffer, info.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
                     static_cast<ALsizei>(samples.size() * sizeof(short)), info.samplerate);
        Enqueue(buffer, partStart);
    }
}

// Lets the music continue with this buffer when the earlier ones are over. `partStart` is its position in the music, in seconds.
void MusicStream::Enqueue(ALuint buffer, float partStart) {
    const std::scoped_lock lock(mutex);   // the main thread reads the position of the music meanwhile
    alSourceQueueBuffers(source, 1, &buffer);
    queuedPartStarts.push_back(partStart);
    ALint state = 0;
    alGetSourcei(source, AL_SOURCE_STATE, &state);
    if (state != AL_PLAYING) alSourcePlay(source);   // starts the music, or resumes it if the buffers had run out
}

// Reads the next samples. The music is played in a loop, so it starts again when the file has ended. Returns false if the file has
// no samples.
bool MusicStream::Read(std::vector<short>& samples) {
    bool isAtStart = false;   // true if the file was rewound, and nothing was read since then
    for (std::size_t count = 0; count < samples.size();) {
        const auto read = sf_read_short(file, &samples[count], static_cast<sf_count_t>(samples.size() - count));
        if (read > 0) {
            count += static_cast<std::size_t>(read);
            isAtStart = false;
            continue;
        }
        const bool isEmpty = isAtStart;
        if (isEmpty) return false;
        if (sf_seek(file, 0, SEEK_SET) != 0) return false;
        isAtStart = true;
    }
    return true;
}

// Returns a buffer to fill: one that was played, or a new one. Returns 0 if all buffers are still needed.
ALuint MusicStream::TakeFree() {
    const std::scoped_lock lock(mutex);
    ALint played = 0;
    alGetSourcei(source, AL_BUFFERS_PROCESSED, &played);
    ALuint buffer = 0;
    if (played > 0) {
        alSourceUnqueueBuffers(source, 1, &buffer);
        queuedPartStarts.pop_front();   // the part in this buffer was played
    } else if (buffers.size() < maxBuffers) {
        alGenBuffers(1, &buffer);
        buffers.push_back(buffer);
    }
    return buffer;
}

// Called in each frame. Changes the volume gradually, because an abrupt change causes a click.
void MusicStream::Update(float seconds) {
    ALint heard = 0;
    alGetSourcei(source, AL_SAMPLE_OFFSET, &heard);
    if (heard == 0) return;   // not playing yet; the gain stays 0, so that the music fades in
    const float maxStep = seconds / fadeLength;
    gain += std::clamp(volume - gain, -maxStep, maxStep);
    alSourcef(source, AL_GAIN, gain);
}

// Returns the position in the music, in seconds. It starts again at 0 when the music is repeated.
float MusicStream::GetPosition() {
    const std::scoped_lock lock(mutex);
    if (queuedPartStarts.empty()) return start;   // no part of the music is ready yet
    ALfloat secondsInQueue = 0;                   // since the start of the first part that is still in OpenAL's queue
    alGetSourcef(source, AL_SEC_OFFSET, &secondsInQueue);
    return std::fmod(queuedPartStarts.front() + secondsInQueue, length);
}

}  // namespace Engine
