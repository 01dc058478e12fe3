#pragma once

#include <al.h>
#include <sndfile.h>

#include <deque>
#include <mutex>
#include <string>
#include <vector>

namespace Engine {

// Plays a piece of music in a loop. The file is decoded step by step, because a whole piece would take 17 MB of memory.
// A worker thread always keeps the next two seconds ready. Each change of the volume takes up to 0.1 seconds, because
// an abrupt change causes a click.
class MusicStream {
public:
    MusicStream(std::string path, float length, float position);   // length and position in seconds
    ~MusicStream();
    MusicStream(const MusicStream&) = delete;
    MusicStream& operator=(const MusicStream&) = delete;

    void Fill();                   // loads the next part; call this on the worker thread, a few times a second
    void Update(float seconds);    // call this in each frame
    void SetVolume(float newVolume) { volume = newVolume; }

    bool IsHeard() const { return gain > 0; }
    float GetPosition();

private:
    void Open();
    bool Read(std::vector<short>& samples);
    ALuint TakeFree();   // returns a buffer to fill, or 0 if all are full
    void Enqueue(ALuint buffer, float partStart);

    const std::string path;
    const float length, start;
    ALuint source = 0;
    float volume = 1, gain = 0;   // the gain moves towards the volume gradually

    SNDFILE* file = nullptr;      // used only by the worker thread
    SF_INFO info{};

    std::mutex mutex;             // protects `queuedPartStarts`, `buffers` and the source's queue
    // The music is decoded in parts. For each part in OpenAL's queue, this is its start, in seconds from the beginning of the
    // music.
    std::deque<float> queuedPartStarts;
    std::vector<ALuint> buffers;
};

}  // namespace Engine
