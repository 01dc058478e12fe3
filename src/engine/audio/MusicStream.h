#pragma once

#include <al.h>
#include <sndfile.h>

#include <deque>
#include <mutex>
#include <string>
#include <vector>

namespace Engine {

// A piece of music that is read as it plays, since unpacked it would take 17 MB. It begins anew at its end. A worker keeps two
// seconds ready, and each change of its loudness takes a moment, its beginning and end included: a step would click.
class MusicStream {
public:
    MusicStream(std::string path, float length, float position);   // in seconds
    ~MusicStream();
    MusicStream(const MusicStream&) = delete;
    MusicStream& operator=(const MusicStream&) = delete;

    void Fill();                   // on the worker, a few times a second
    void Update(float seconds);    // each frame
    void SetVolume(float newVolume) { volume = newVolume; }

    bool IsHeard() const { return gain > 0; }
    float GetPosition();

private:
    void Open();
    bool Read(std::vector<short>& samples);
    ALuint TakeFree();   // a buffer that is to be filled; 0: all are full

    const std::string path;
    const float length, start;
    ALuint source = 0;
    float volume = 1, gain = 0;   // the second follows the first

    SNDFILE* file = nullptr;      // the worker's
    SF_INFO info{};

    std::mutex mutex;             // for what follows, and what the source plays
    std::deque<float> begins;     // where in the piece each buffer begins that is queued
    std::vector<ALuint> buffers;
};

}  // namespace Engine
