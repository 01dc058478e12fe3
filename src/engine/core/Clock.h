#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>

namespace Engine {

using UtcTime = std::chrono::sys_time<std::chrono::microseconds>;

// The only source of time: no other code asks the system. Frame times are updated by BeginFrame() and don't change
// within a frame, except that SetScale() can shorten GetDelta(). Tests can stop the clock and advance it themselves.
class Clock {
public:
    // The maximum length of a frame in seconds. Longer frames are treated as this long, so that the game doesn't jump
    // ahead after a pause.
    static constexpr double longestFrame = 1.0 / 3;

    static double GetDelta();             // length of the last frame in seconds, multiplied by GetScale()
    static double GetUnscaledDelta();
    static double GetTime();              // seconds since the start of the game, scaled
    static double GetUnscaledTime();
    // Like GetUnscaledTime(), but each frame counts as at most 0.1 seconds. Use this to give the player time to notice
    // something. While the game hangs, they see nothing new, and it only notices their taps afterwards.
    static double GetWatchedTime();
    static int GetFrame();
    static double GetScale();
    static void SetScale(double scale);

    // Seconds since the start of the program. Also advances within a frame.
    static double GetRealtime();

    // The correct date, as far as it is known. Until SetPhoneAhead() is called, this is the date of the phone's clock.
    // Afterwards, the player can't change it by setting the phone's clock.
    static UtcTime GetUtc();
    static UtcTime GetPhoneUtc();              // the date of the phone's clock, which may be wrong
    static void SetPhoneAhead(std::optional<std::chrono::microseconds> ahead);   // empty if unknown
    static std::int64_t GetUnixMilliseconds();
    static std::chrono::minutes GetLocalOffset(UtcTime at);   // local time minus UTC
    static std::string GetLocalZone();                        // for example "Europe/Berlin"

    static void BeginFrame();                  // advances frame times by the real time since the last frame
    static void BeginFrame(double unscaled);   // advances frame times by this many seconds

    // Stops real time and the date. From then on, only Advance() and BeginFrame(seconds) change them. To simulate that
    // the phone was asleep, call Stop() again with a later date.
    static void Stop(UtcTime utc = UtcTime(std::chrono::hours(24 * 365 * 50)));
    static void Advance(double seconds);
    static void SetPhoneUtc(UtcTime utc);      // sets only the phone's date, as the player can do; call Stop() first
    static void SetLocalZone(const std::string& zone);
    static void Resume();                      // uses the system's clock again; frame times restart at 0
};

}  // namespace Engine
