#include "engine/core/Clock.h"

#include <time.h>
#include <unicode/timezone.h>

#include <algorithm>
#include <atomic>
#include <charconv>
#include <fstream>
#include <memory>
#include <utility>

#include <fmt/format.h>

#include "engine/core/KnownDate.h"

namespace Engine {
namespace {

using Steady = std::chrono::steady_clock;

struct State {
    Steady::time_point start = Steady::now();

    double lastFrameAt = 0;
    double delta = 0, unscaledDelta = 0;
    double time = 0, unscaledTime = 0, watchedTime = 0;
    double scale = 1;
    int frame = 0;

    UtcTime lastFrameUtc;
    std::unique_ptr<icu::TimeZone> zone;
    bool isZoneChosen = false;
};

State state;

// The time while a test has stopped the clock. Otherwise, `stoppedUtc` is `notStopped`. These variables are atomic, because other
// threads read the time for their logs.
constexpr UtcTime notStopped = UtcTime::max();
std::atomic<UtcTime> stoppedUtc = notStopped;
std::atomic<double> stoppedRealtime = 0;
std::atomic<std::chrono::microseconds> dateChangeByPlayer = std::chrono::microseconds(0);   // simulated by SetPhoneUtc()

// When the phone was switched on, according to the server's date. `unknownTime` until SetPhoneAhead() is called.
constexpr UtcTime unknownTime = UtcTime::max();
std::atomic<UtcTime> bootTime = unknownTime;

bool IsClockStoppedByTest() { return stoppedUtc.load() != notStopped; }

// Returns how long the phone has been on, including the time when it was asleep. From this, the game knows the correct date even if
// the player changes the date of the phone.
std::chrono::microseconds GetUptime() {
    if (IsClockStoppedByTest()) {
        // Tests simulate a phone that was switched on at the beginning of 1970. They can also simulate that the player changes the
        // phone's date. That doesn't change how long the phone has been on.
        const UtcTime dateWithoutChange = stoppedUtc.load() - dateChangeByPlayer.load();
        return dateWithoutChange.time_since_epoch();
    }
#ifdef CLOCK_BOOTTIME   // a clock of Linux that goes on while the phone is asleep
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::microseconds(time.tv_nsec / 1000);
#else
    return std::chrono::duration_cast<std::chrono::microseconds>(Steady::now().time_since_epoch());
#endif
}

// Returns an ID that changes each time the phone is switched on. Returns an empty text if the system has no such ID.
std::string GetBootId() {
    if (IsClockStoppedByTest()) return "stopped";   // in tests, the phone is never switched off
    std::string id;
    std::ifstream("/proc/sys/kernel/random/boot_id") >> id;
    return id;
}

icu::TimeZone& GetZone() {
    if (!state.zone) state.zone.reset(icu::TimeZone::detectHostTimeZone());
    return *state.zone;
}

}  // namespace

double Clock::GetDelta() { return state.delta; }
double Clock::GetUnscaledDelta() { return state.unscaledDelta; }
double Clock::GetTime() { return state.time; }
double Clock::GetUnscaledTime() { return state.unscaledTime; }
double Clock::GetWatchedTime() { return state.watchedTime; }
int Clock::GetFrame() { return state.frame; }
double Clock::GetScale() { return state.scale; }

void Clock::SetScale(double scale) {
    state.scale = std::max(0.0, scale);
    // Apply a slower scale to this frame, too. Otherwise animations that start now would skip their beginning.
    state.delta = std::min(state.delta, state.unscaledDelta * state.scale);
}

double Clock::GetRealtime() {
    if (IsClockStoppedByTest()) return stoppedRealtime;
    return std::chrono::duration<double>(Steady::now() - state.start).count();
}

// Returns the correct date if the server has sent it. The player can't change it by setting the phone's clock.
UtcTime Clock::GetUtc() {
    const UtcTime known = bootTime;
    return known == unknownTime ? GetPhoneUtc() : known + GetUptime();
}

// Tells how far the date of the phone is ahead of the correct date, which the server has sent. Empty if that is unknown.
void Clock::SetPhoneAhead(std::optional<std::chrono::microseconds> ahead) {
    bootTime = ahead ? GetPhoneUtc() - *ahead - GetUptime() : unknownTime;
}

bool KnownDate::IsThere() { return bootTime.load() != unknownTime; }

// Returns a text that the game saves, so that it knows the correct date when it starts again. The text says when the phone was
// switched on, and the phone itself knows how long ago that was. Returns an empty text if the correct date is unknown.
std::string KnownDate::Write() {
    const std::string id = GetBootId();   // Read() ignores the text if the phone was switched off meanwhile, and has another ID
    const UtcTime switchedOnAt = bootTime;
    if (switchedOnAt == unknownTime || id.empty()) return "";
    // Round to seconds. Otherwise the text would change slightly with each answer from the server, and be saved again.
    const auto seconds = std::chrono::round<std::chrono::seconds>(switchedOnAt.time_since_epoch());
    return fmt::format("{} {}", seconds.count(), id);
}

// Called when the game starts, with a text from Write() that was saved. From this text, the game knows the correct date before the
// server sends it again. The text has the time when the phone was switched on, a space, and an ID. The phone gets a new ID each
// time it is switched on.
void KnownDate::Read(const std::string& text) {
    const char* const textEnd = text.data() + text.size();
    std::int64_t seconds = 0;   // since 1970
    const auto [secondsEnd, error] = std::from_chars(text.data(), textEnd, seconds);
    if (error != std::errc()) return;

    const std::string id = GetBootId();
    const bool isSameId = !id.empty() && std::string_view(secondsEnd, textEnd) == ' ' + id;
    if (!isSameId) return;   // the phone was switched off meanwhile, so the saved time is wrong

    constexpr std::int64_t year10000 = 253'402'300'800;   // a damaged text may have a number that is too large for UtcTime
    if (-year10000 < seconds && seconds < year10000) bootTime = UtcTime(std::chrono::seconds(seconds));
}

UtcTime Clock::GetPhoneUtc() {
    if (const UtcTime stopped = stoppedUtc; stopped != notStopped) return stopped;
    return std::chrono::time_point_cast<std::chrono::microseconds>(std::chrono::system_clock::now());
}

std::int64_t Clock::GetUnixMilliseconds() {
    return std::chrono::floor<std::chrono::milliseconds>(GetUtc()).time_since_epoch().count();
}

// Returns how many minutes the player's local time is ahead of UTC at this date, which may be in summer time.
std::chrono::minutes Clock::GetLocalOffset(UtcTime at) {
    const double milliseconds = std::chrono::duration<double, std::milli>(at.time_since_epoch()).count();
    int32_t raw = 0, daylight = 0;
    UErrorCode status = U_ZERO_ERROR;
    GetZone().getOffset(milliseconds, /*local=*/false, raw, daylight, status);
    return std::chrono::minutes((raw + daylight) / 60000);
}

std::string Clock::GetLocalZone() {
    icu::UnicodeString id;
    std::string text;
    return GetZone().getID(id).toUTF8String(text);
}

// Called at the beginning of each frame. Advances the game's time, which stays the same within a frame, so that everything moves
// together. Usually it advances by the time since the last frame. But after a pause, the game must not jump ahead.
void Clock::BeginFrame() {
    const double now = GetRealtime();
    const double passedSeconds = now - state.lastFrameAt;
    state.lastFrameAt = now;
    state.unscaledDelta = std::clamp(passedSeconds, 0.0, longestFrame);
    state.delta = state.unscaledDelta * state.scale;   // the scale makes the game slower or faster
    state.unscaledTime += state.unscaledDelta;
    state.watchedTime += std::min(state.unscaledDelta, 0.1);
    state.time += state.delta;
    ++state.frame;

    const UtcTime lastUtc = state.lastFrameUtc;
    state.lastFrameUtc = GetUtc();
    const bool wasAway = std::chrono::abs(state.lastFrameUtc - lastUtc) > std::chrono::seconds(1);
    // The player may have travelled to another time zone meanwhile. So look it up again, unless a test has chosen it.
    if (wasAway && !state.isZoneChosen) state.zone.reset();
}

void Clock::BeginFrame(double unscaled) {
    if (IsClockStoppedByTest()) Advance(unscaled);
    state.lastFrameAt = GetRealtime() - unscaled;
    BeginFrame();
}

// Lets a test decide what time it is. Until Resume(), the time only changes if the test changes it.
void Clock::Stop(UtcTime utc) {
    if (!IsClockStoppedByTest()) SetPhoneAhead({});
    stoppedRealtime = GetRealtime();
    stoppedUtc = utc;
}

// Simulates that the player changes the date of the phone. This doesn't change how long the phone has been on, see GetUptime().
void Clock::SetPhoneUtc(UtcTime utc) {
    if (!IsClockStoppedByTest()) return;
    dateChangeByPlayer = dateChangeByPlayer.load() + (utc - stoppedUtc.load());
    stoppedUtc = utc;
}

void Clock::Advance(double seconds) {
    if (!IsClockStoppedByTest()) return;
    stoppedRealtime = stoppedRealtime + seconds;
    stoppedUtc = stoppedUtc.load() + std::chrono::microseconds(std::llround(seconds * 1e6));
}

void Clock::SetLocalZone(const std::string& zone) {
    state.zone.reset(icu::TimeZone::createTimeZone(icu::UnicodeString::fromUTF8(zone)));
    state.isZoneChosen = true;
}

// Tests can stop the clock, and set the time and the date themselves. Called at the end of such a test. The clock shows the time of
// the system again, and forgets everything that the test has set.
void Clock::Resume() {
    stoppedUtc = notStopped;
    dateChangeByPlayer = std::chrono::microseconds(0);   // the test may have simulated a player who changes the date of the phone
    // The server can tell how far the date of the phone is ahead of the correct date. Now this is unknown again.
    SetPhoneAhead(/*ahead=*/std::nullopt);
    // The time since the start of the game is 0 again, and the time zone is that of the phone. But GetWatchedTime() goes on,
    // because the game remembers when the player has tapped.
    state = State{.watchedTime = state.watchedTime};
}

}  // namespace Engine
