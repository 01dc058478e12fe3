#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>

namespace Engine {

using UtcTime = std::chrono::sys_time<std::chrono::microseconds>;

// The one source of time. The frame loop begins each frame with the time that has passed; in between, frame times stand
// still. Tests stop the clock and step it by hand, and no other code asks the system.
class Clock {
public:
    static constexpr double longestFrame = 1.0 / 3;   // after a pause the game goes on from where it stood

    // Seconds, in frames.
    static double GetDelta();             // scaled by GetScale
    static double GetUnscaledDelta();
    static double GetTime();              // scaled, since the start of the game
    static double GetUnscaledTime();
    static int GetFrame();
    static double GetScale();
    static void SetScale(double scale);

    // Seconds since the start of the program, also within a frame.
    static double GetRealtime();

    // By the phone's clock, unless somebody knows better and has told how far that is ahead. Then it goes on from there, whatever
    // the phone's is set to.
    static UtcTime GetUtc();
    static UtcTime GetPhoneUtc();              // as it stands on the phone, which keeps the player's reminders itself
    static void SetAhead(std::optional<std::chrono::microseconds> ahead);
    static std::int64_t GetUnixMilliseconds();
    static std::chrono::minutes GetLocalOffset(UtcTime at);   // of the local zone from UTC
    static std::string GetLocalZone();                        // "Europe/Berlin"

    static void BeginFrame();                  // with the real time since the last one
    static void BeginFrame(double unscaled);   // with a chosen one

    // From here on real time and the phone's clock stand still but for Advance and BeginFrame(seconds). To stop it again, at another
    // time, is a night's sleep.
    static void Stop(UtcTime utc = UtcTime(std::chrono::hours(24 * 365 * 50)));
    static void Advance(double seconds);
    static void SetPhone(UtcTime utc);         // as the player may, while no time passes
    static void SetLocalZone(const std::string& zone);
    static void Resume();                      // the system's clock again, and frame times from 0
};

}  // namespace Engine
