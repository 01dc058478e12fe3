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
    double time = 0, unscaledTime = 0;
    double scale = 1;
    int frame = 0;

    UtcTime lastFrameUtc;
    std::unique_ptr<icu::TimeZone> zone;
    bool isZoneChosen = false;
};

State state;

// Tests move a stopped clock while other threads write the time into their logs.
constexpr UtcTime isRunning = UtcTime::max();
std::atomic<UtcTime> stoppedUtc = isRunning;
std::atomic<double> stoppedRealtime = 0;
std::atomic<std::chrono::microseconds> stoppedOffset = std::chrono::microseconds(0);   // by which only the phone's clock was set

// The date at which the phone was switched on, if anybody knows it.
constexpr UtcTime isUnknown = UtcTime::max();
std::atomic<UtcTime> switchedOn = isUnknown;

bool IsStopped() { return stoppedUtc.load() != isRunning; }

// How long the phone has been on, asleep or not: nobody can set that.
std::chrono::microseconds GetUptime() {
    if (IsStopped()) return (stoppedUtc.load() - stoppedOffset.load()).time_since_epoch();
#ifdef CLOCK_BOOTTIME
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::microseconds(time.tv_nsec / 1000);
#else
    return std::chrono::duration_cast<std::chrono::microseconds>(Steady::now().time_since_epoch());
#endif
}

// A name of its own each time it is switched on; none where nobody tells.
std::string GetSwitchingOn() {
    if (IsStopped()) return "stopped";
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
int Clock::GetFrame() { return state.frame; }
double Clock::GetScale() { return state.scale; }
void Clock::SetScale(double scale) { state.scale = std::max(0.0, scale); }

double Clock::GetRealtime() {
    if (IsStopped()) return stoppedRealtime;
    return std::chrono::duration<double>(Steady::now() - state.start).count();
}

UtcTime Clock::GetUtc() {
    const UtcTime known = switchedOn;
    return known == isUnknown ? GetPhoneUtc() : known + GetUptime();
}

void Clock::SetAhead(std::optional<std::chrono::microseconds> ahead) {
    switchedOn = ahead ? GetPhoneUtc() - *ahead - GetUptime() : isUnknown;
}

bool KnownDate::IsThere() { return switchedOn.load() != isUnknown; }

std::string KnownDate::Write() {
    const std::string id = GetSwitchingOn();
    const UtcTime known = switchedOn;
    if (known == isUnknown || id.empty()) return "";
    const auto seconds = std::chrono::round<std::chrono::seconds>(known.time_since_epoch());   // the same after each answer
    return fmt::format("{} {}", seconds.count(), id);
}

void KnownDate::Read(const std::string& text) {
    constexpr std::int64_t latest = 253'402'300'800;   // seconds until the year 10000
    std::int64_t known = 0;
    const auto end = std::from_chars(text.data(), text.data() + text.size(), known);
    const std::string id = GetSwitchingOn();
    const bool isDate = end.ec == std::errc() && -latest < known && known < latest;
    if (isDate && !id.empty() && end.ptr == text.data() + text.size() - id.size() - 1 && text.ends_with(' ' + id)) {
        switchedOn = UtcTime(std::chrono::seconds(known));
    }
}

UtcTime Clock::GetPhoneUtc() {
    if (const UtcTime stopped = stoppedUtc; stopped != isRunning) return stopped;
    return std::chrono::time_point_cast<std::chrono::microseconds>(std::chrono::system_clock::now());
}

std::int64_t Clock::GetUnixMilliseconds() {
    return std::chrono::floor<std::chrono::milliseconds>(GetUtc()).time_since_epoch().count();
}

std::chrono::minutes Clock::GetLocalOffset(UtcTime at) {
    const double milliseconds = std::chrono::duration<double, std::milli>(at.time_since_epoch()).count();
    int32_t raw = 0, daylight = 0;
    UErrorCode status = U_ZERO_ERROR;
    GetZone().getOffset(milliseconds, false, raw, daylight, status);
    return std::chrono::minutes((raw + daylight) / 60000);
}

std::string Clock::GetLocalZone() {
    icu::UnicodeString id;
    std::string text;
    return GetZone().getID(id).toUTF8String(text);
}

void Clock::BeginFrame() {
    const double now = GetRealtime();
    const double passed = now - state.lastFrameAt;
    state.lastFrameAt = now;
    state.unscaledDelta = std::clamp(passed, 0.0, longestFrame);
    state.delta = state.unscaledDelta * state.scale;
    state.unscaledTime += state.unscaledDelta;
    state.time += state.delta;
    ++state.frame;
    const UtcTime utc = GetUtc(), last = std::exchange(state.lastFrameUtc, utc);
    const bool hasSlept = std::chrono::abs(utc - last) > std::chrono::seconds(1);   // or the clock was put right
    if (hasSlept && !state.isZoneChosen) state.zone.reset();   // the device may wake up in another country
}

void Clock::BeginFrame(double unscaled) {
    if (IsStopped()) Advance(unscaled);
    state.lastFrameAt = GetRealtime() - unscaled;
    BeginFrame();
}

void Clock::Stop(UtcTime utc) {
    if (!IsStopped()) SetAhead({});
    stoppedRealtime = GetRealtime();
    stoppedUtc = utc;
}

void Clock::SetPhone(UtcTime utc) {
    if (!IsStopped()) return;
    stoppedOffset = stoppedOffset.load() + (utc - stoppedUtc.load());
    stoppedUtc = utc;
}

void Clock::Advance(double seconds) {
    if (!IsStopped()) return;
    stoppedRealtime = stoppedRealtime + seconds;
    stoppedUtc = stoppedUtc.load() + std::chrono::microseconds(std::llround(seconds * 1e6));
}

void Clock::SetLocalZone(const std::string& zone) {
    state.zone.reset(icu::TimeZone::createTimeZone(icu::UnicodeString::fromUTF8(zone)));
    state.isZoneChosen = true;
}

void Clock::Resume() {
    stoppedUtc = isRunning;
    stoppedOffset = std::chrono::microseconds(0);
    SetAhead({});
    state = State();
}

}  // namespace Engine
