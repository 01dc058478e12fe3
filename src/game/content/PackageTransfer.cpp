#include "game/content/PackageTransfer.h"

#include <algorithm>
#include <fstream>
#include <limits>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/platform/Files.h"
#include "engine/platform/WebRequest.h"
#include "game/content/Package.h"

namespace Corvex {

namespace fs = std::filesystem;
using Engine::Clock;
using Engine::WebRequest;

namespace {

constexpr std::size_t writtenAtOnce = 1 << 16;   // bytes
constexpr int mostAttempts = 4;                  // without a single byte
constexpr double pause = 1;                      // seconds between them
constexpr double longestSilence = 15;

constexpr int partial = 206, rangeNotSatisfiable = 416;
constexpr char noRoom[] = "the device has no room for it";

// A part that filled the disk goes: the player's state needs the room more. Nothing is then written behind the gap.
void Append(const fs::path& path, std::int64_t at, const std::string& bytes) {
    std::error_code isMissing;
    fs::create_directories(path.parent_path());
    const auto size = fs::file_size(path, isMissing);
    if (at == (isMissing ? 0 : static_cast<std::int64_t>(size))) {
        std::ofstream file(path, std::ios::binary | std::ios::app);
        file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
        file.close();
        if (file) return;
    }
    fs::remove(path, isMissing);
    throw std::runtime_error(noRoom);
}

bool IsBroken(const std::exception_ptr& failure) {
    try {
        if (failure) std::rethrow_exception(failure);
    } catch (const Package::Broken&) {
        return true;
    } catch (...) {
    }
    return false;
}

}  // namespace

PackageTransfer::PackageTransfer(std::string name, const ContentCatalog::Package& package, Places places,
                                 BackgroundWork& background, Ends ends)
    : name(std::move(name)), package(package), places(std::move(places)), background(background), ends(std::move(ends)) {}

PackageTransfer::~PackageTransfer() {
    if (request) request->Abort();
    WriteReceived();
}

// The work knows nothing of this transfer, which may be gone before it ends.
void PackageTransfer::Run(std::function<void()> work, void (PackageTransfer::*then)()) {
    background.Run(std::move(work), [self = weak_from_this(), then](std::exception_ptr failure) {
        const auto transfer = self.lock();
        if (!transfer || transfer->IsDone()) return;
        if (!failure) return then ? ((*transfer).*then)() : void();
        try {
            std::rethrow_exception(failure);
        } catch (const std::exception& reason) {
            transfer->Fail(reason.what());
        }
    });
}

// A device without the room for it would fetch it in vain, each time.
void PackageTransfer::Start() {
    struct Found {
        std::int64_t arrived = 0;
        bool hasRoom = true;
    };
    const auto found = std::make_shared<Found>();
    background.Run(
        [found, part = places.part, package = package] {
            std::error_code error;
            if (const auto size = fs::file_size(part, error); !error) found->arrived = static_cast<std::int64_t>(size);
            fs::create_directories(part.parent_path(), error);
            const fs::space_info space = fs::space(part.parent_path(), error);
            const auto rest = std::max<std::int64_t>(package.size - found->arrived, 0) + package.unpackedSize;
            found->hasRoom = error || space.available >= static_cast<std::uintmax_t>(rest);
        },
        [found, self = weak_from_this()](std::exception_ptr) {
            const auto transfer = self.lock();
            if (!transfer) return;
            transfer->arrived = found->arrived;
            if (found->hasRoom) return transfer->Request();
            transfer->DropPart();
            transfer->Fail(noRoom);
        });
}

void PackageTransfer::Request() {
    if (arrived == package.size) return Install();
    if (arrived > package.size) DropPart();
    state = State::Receiving;
    nextAt = Clock::GetRealtime() + longestSilence;
    request = WebRequest::Make("GET", places.url);
    request->mostReceived = std::numeric_limits<std::size_t>::max();   // what is too large is told below
    if (arrived > 0) request->headers["Range"] = fmt::format("bytes={}-", arrived);
    request->receives = [self = weak_from_this()](std::string_view bytes) {
        if (const auto transfer = self.lock()) transfer->Receive(bytes);
    };
    request->Send([self = weak_from_this()](WebRequest&) {
        if (const auto transfer = self.lock()) transfer->EndRequest();
    });
}

void PackageTransfer::Receive(std::string_view bytes) {
    if (state != State::Receiving || bytes.empty()) return;
    const bool isFromTheStart = request->GetStatus() != partial;
    if (isFromTheStart && request->headers.erase("Range") > 0) DropPart();   // a server that knows no ranges
    arrived += static_cast<std::int64_t>(bytes.size());
    if (arrived > package.size) {
        DropPart();
        ends.cameBroken();
        return Fail("it is larger than the catalog says");
    }
    attempts = 0;
    nextAt = Clock::GetRealtime() + longestSilence;
    received += bytes;
    if (received.size() >= writtenAtOnce) WriteReceived();
}

void PackageTransfer::WriteReceived() {
    if (received.empty() || state == State::Failed) return;
    const auto at = arrived - static_cast<std::int64_t>(received.size());
    Run([part = places.part, at, bytes = std::exchange(received, {})] { Append(part, at, bytes); }, nullptr);
}

void PackageTransfer::EndRequest() {
    if (state != State::Receiving) return;
    const int status = request->GetStatus();
    const std::string reason = request->GetError();
    const bool isWhole = request->GetResult() == Engine::WebResult::Success && status != partial;
    request = nullptr;
    WriteReceived();
    if (arrived == package.size) return Install();
    if (isWhole || (status == rangeNotSatisfiable && arrived > 0)) {
        DropPart();
        return ends.cameBroken() ? BeginAnew() : Fail("it is smaller than the catalog says");
    }
    TryAgain(status >= 400 ? fmt::format("the server answers {}", status) : reason);
}

void PackageTransfer::TryAgain(const std::string& reason) {
    if (++attempts >= mostAttempts) return Fail(reason.empty() ? "the connection breaks again and again" : reason);
    state = State::Waiting;
    nextAt = Clock::GetRealtime() + pause;
}

void PackageTransfer::Step() {
    if (nextAt == 0 || Clock::GetRealtime() < nextAt) return;
    if (state == State::Waiting) {
        Request();
    } else if (state == State::Receiving) {
        nextAt = Clock::GetRealtime() + longestSilence;
        request->Abort();   // it ends in the next frame
    }
}

// A program that is killed here finds the package whole or not at all.
void PackageTransfer::Install() {
    state = State::Installing;
    background.Run(
        [package = package, places = places] {
            try {
                if (static_cast<std::int64_t>(fs::file_size(places.part)) != package.size) throw std::runtime_error(noRoom);
                if (Package::GetHash(places.part) != package.hash) throw Package::Broken("it is damaged");
                fs::remove_all(places.aside);
                Package::Unpack(places.part, places.aside, package.unpackedSize);
                Engine::Files::FlushAll(places.aside);
                fs::create_directories(places.folder.parent_path());
                if (!fs::exists(places.folder)) fs::rename(places.aside, places.folder);
            } catch (...) {   // no room, or no package: neither helps the next attempt
                std::error_code error;
                fs::remove_all(places.aside, error);
                fs::remove(places.part, error);
                throw;
            }
            fs::remove(places.part);
        },
        [ends = ends, self = weak_from_this()](std::exception_ptr failure) {
            const bool comesAnew = IsBroken(failure) && ends.cameBroken();
            if (!failure) ends.installed();
            const auto transfer = self.lock();
            if (!transfer || transfer->IsDone()) return;   // what arrived last couldn't be written
            if (comesAnew) {
                transfer->BeginAnew();
            } else if (failure) {
                transfer->Fail(Engine::DescribeError(failure));
            } else {
                transfer->state = State::Installed;
            }
        });
}

void PackageTransfer::BeginAnew() {
    Engine::Log::Warning("the package {} is damaged, and fetched anew", name);
    arrived = 0;
    Request();
}

void PackageTransfer::DropPart() {
    arrived = 0;
    Run([part = places.part] { fs::remove(part); }, nullptr);
}

void PackageTransfer::Fail(const std::string& reason) {
    error = fmt::format("the package {} can't be had: {}", name, reason);
    state = State::Failed;
    received.clear();
    if (request) request->Abort();
}

}  // namespace Corvex
