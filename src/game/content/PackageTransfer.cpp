#include "game/content/PackageTransfer.h"

#include <algorithm>
#include <fstream>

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

constexpr std::size_t writeSize = 1 << 16;       // bytes
constexpr int maxAttempts = 4;                   // attempts in a row in which no data arrives
constexpr double pause = 1;                      // seconds between two attempts
constexpr double timeout = 15;                   // seconds without new data, after which the request is repeated

constexpr int httpPartialContent = 206, httpRangeNotSatisfiable = 416;   // status codes
constexpr char diskFull[] = "the device doesn't have enough space";

// Returns how many bytes of a package are already on the disk. The rest hasn't been downloaded yet.
std::int64_t GetArrivedBytes(const fs::path& part) {
    std::error_code isMissing;
    const auto size = fs::file_size(part, isMissing);
    return isMissing ? 0 : static_cast<std::int64_t>(size);
}

// Appends newly arrived bytes to an unfinished download. They belong at `position` in the file. If the disk is full, deletes the
// file, because the game needs the space for the player's progress, and throws.
void Append(const fs::path& path, std::int64_t position, const std::string& bytes) {
    fs::create_directories(path.parent_path());
    // If an earlier call has deleted the file, the beginning is missing, and these bytes are useless.
    const bool isBeginningThere = position == GetArrivedBytes(path);
    if (isBeginningThere) {
        std::ofstream file(path, std::ios::binary | std::ios::app);
        file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
        file.close();
        if (file) return;
    }
    std::error_code isMissing;   // not a problem
    fs::remove(path, isMissing);
    throw std::runtime_error(diskFull);
}

// Returns true if the disk has room for the rest of a package and for its unpacked files.
bool HasRoom(const fs::path& part, const ContentCatalog::Package& package) {
    std::error_code error;
    fs::create_directories(part.parent_path(), error);
    const fs::space_info space = fs::space(part.parent_path(), error);
    const auto neededBytes = std::max<std::int64_t>(package.size - GetArrivedBytes(part), 0) + package.unpackedSize;
    return error || space.available >= static_cast<std::uintmax_t>(neededBytes);   // if the space is unknown, just try
}

// Checks a package that has arrived completely, and unpacks it. Unpacks it into a temporary folder, and renames that at the end. So
// the final folder never contains half a package, even if the game is killed meanwhile.
void UnpackDownload(const ContentCatalog::Package& package, const PackageTransfer::Places& places) {
    try {
        // All bytes have arrived. If the file is shorter, some of them couldn't be written.
        if (static_cast<std::int64_t>(fs::file_size(places.part)) != package.size) throw std::runtime_error(diskFull);
        if (Package::GetHash(places.part) != package.hash) throw Package::Broken("it is damaged");
        fs::remove_all(places.temporaryFolder);
        Package::Unpack(places.part, places.temporaryFolder, package.unpackedSize);
        Engine::Files::FlushAll(places.temporaryFolder);
        fs::create_directories(places.folder.parent_path());
        if (!fs::exists(places.folder)) fs::rename(places.temporaryFolder, places.folder);
    } catch (...) {   // delete all files, so that the next attempt downloads the package again
        std::error_code error;
        fs::remove_all(places.temporaryFolder, error);
        fs::remove(places.part, error);
        throw;
    }
    fs::remove(places.part);
}

// Returns true if the package itself is damaged. Other failures mean, for example, that the disk is full.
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
                                 BackgroundWork& background, Callbacks callbacks)
    : name(std::move(name)),
      package(package),
      places(std::move(places)),
      background(background),
      callbacks(std::move(callbacks)) {}

PackageTransfer::~PackageTransfer() {
    if (request) request->Abort();
    WriteReceived();
}

// Runs `work` on another thread. If it throws, for example because the disk is full, the transfer fails. `work` must not access
// this transfer, which may be destroyed before `work` ends.
void PackageTransfer::RunInBackground(std::function<void()> work) {
    background.Run(std::move(work), [self = weak_from_this()](std::exception_ptr failure) {
        const auto transfer = self.lock();
        if (!failure || !transfer || transfer->IsDone()) return;
        try {
            std::rethrow_exception(failure);
        } catch (const std::exception& reason) {
            transfer->Fail(reason.what());
        }
    });
}

// Begins to download a package, for example with a city, or continues an earlier download. First checks whether the disk has enough
// space. Otherwise, a download that is too large would fail at the end, again and again.
void PackageTransfer::Start() {
    struct DiskState {
        std::int64_t arrivedBytes = 0;
        bool hasRoom = true;
    };
    const auto disk = std::make_shared<DiskState>();
    const auto checkDisk = [disk, part = places.part, package = package] {   // runs on another thread
        disk->arrivedBytes = GetArrivedBytes(part);
        disk->hasRoom = HasRoom(part, package);
    };
    const auto onChecked = [disk, self = weak_from_this()](std::exception_ptr) {
        const auto transfer = self.lock();
        if (!transfer) return;   // nobody needs the package any more
        transfer->arrivedBytes = disk->arrivedBytes;
        if (disk->hasRoom) return transfer->SendRequest();
        transfer->DeletePart();
        transfer->Fail(diskFull);
    };
    background.Run(checkDisk, onChecked);
}

// Asks the server for the bytes that are still missing. If all of them have arrived before, unpacks the package.
void PackageTransfer::SendRequest() {
    if (arrivedBytes == package.size) return Install();
    if (arrivedBytes > package.size) DeletePart();   // the file is damaged. Also sets arrivedBytes to 0
    state = State::Receiving;
    deadline = Clock::GetRealtime() + timeout;
    request = WebRequest::Make("GET", places.url);
    if (arrivedBytes > 0) request->headers["Range"] = fmt::format("bytes={}-", arrivedBytes);
    request->receives = [self = weak_from_this()](std::string_view bytes) {
        if (const auto transfer = self.lock()) transfer->Receive(bytes);
    };
    request->Send([self = weak_from_this()](WebRequest&) {
        if (const auto transfer = self.lock()) transfer->EndRequest();
    });
}

// The game downloads its cities and pictures in packages. Called for each piece of a package that arrives. Collects the pieces, and
// writes them to the disk when there are enough of them.
void PackageTransfer::Receive(std::string_view bytes) {
    if (state != State::Receiving || bytes.empty()) return;
    StartAgainIfServerDoes();
    arrivedBytes += static_cast<std::int64_t>(bytes.size());
    if (arrivedBytes > package.size) {
        DeletePart();
        callbacks.recordDamage();
        return Fail("it is larger than the catalog says");
    }
    attempts = 0;   // the transfer only fails after several attempts in a row in which nothing arrives
    deadline = Clock::GetRealtime() + timeout;   // if nothing else arrives until then, the request is repeated
    unwrittenBytes += bytes;
    if (unwrittenBytes.size() >= writeSize) WriteReceived();
}

// If a download was interrupted, the next request only asks for the rest of the file, with the header "Range". But some servers
// send the whole file again. In this case, deletes the part that had arrived before.
void PackageTransfer::StartAgainIfServerDoes() {
    const bool hasAskedForRest = request->headers.contains("Range");
    const bool getsWholeFile = request->GetStatus() != httpPartialContent;
    if (!hasAskedForRest || !getsWholeFile) return;
    // This function is called for each piece of the file. Without the header, it does nothing for the next piece.
    request->headers.erase("Range");
    DeletePart();   // also sets arrivedBytes to 0
}

// Appends the bytes that have arrived since the last call to the unfinished file.
void PackageTransfer::WriteReceived() {
    if (unwrittenBytes.empty() || state == State::Failed) return;
    const auto at = arrivedBytes - static_cast<std::int64_t>(unwrittenBytes.size());
    RunInBackground([part = places.part, at, bytes = std::exchange(unwrittenBytes, {})] { Append(part, at, bytes); });
}

// Called when the server's answer has ended, either completely or because the connection was lost. Unpacks the package if all of it
// has arrived. If bytes are missing and the server has no more, the package is damaged. Otherwise, requests the rest.
void PackageTransfer::EndRequest() {
    if (state != State::Receiving) return;   // the transfer has failed, and has aborted this request itself
    const int status = request->GetStatus();
    const std::string reason = request->GetError();
    // With the status "partial content", the server may send less than it was asked for, so it may have more.
    const bool hasSentWholeFile = request->GetResult() == Engine::WebResult::Success && status != httpPartialContent;
    request = nullptr;
    WriteReceived();
    if (arrivedBytes == package.size) return Install();

    // If some bytes had arrived before, the request only asked for the rest. With this status, the server says that there is none.
    const bool hasNothingMore = arrivedBytes > 0 && status == httpRangeNotSatisfiable;
    const bool isServersPackageTooShort = hasSentWholeFile || hasNothingMore;
    if (!isServersPackageTooShort) {
        return RetryLater(status >= 400 ? fmt::format("the server answered with status {}", status) : reason);
    }
    DeletePart();
    const bool shouldRetry = callbacks.recordDamage();   // true if the package is damaged for the first time
    if (shouldRetry) {
        DownloadAgain();
    } else {
        Fail("it is smaller than the catalog says");
    }
}

// Repeats the request after a short pause, unless too many attempts in a row have failed.
void PackageTransfer::RetryLater(const std::string& reason) {
    ++attempts;
    if (attempts >= maxAttempts) return Fail(reason.empty() ? "the connection was lost several times" : reason);
    state = State::Waiting;
    deadline = Clock::GetRealtime() + pause;
}

// Called in every frame. Repeats a request after a pause, and aborts a request if nothing has arrived for a while. `deadline` is
// the time when one of the two is due.
void PackageTransfer::Step() {
    const bool hasSentRequest = deadline > 0;   // before that, Start() is still checking the disk
    if (!hasSentRequest || Clock::GetRealtime() < deadline) return;
    if (state == State::Waiting) {   // the pause after a failed request is over
        SendRequest();
    } else if (state == State::Receiving) {
        deadline = Clock::GetRealtime() + timeout;   // so that the next frame doesn't abort the request again
        request->Abort();                            // leads to EndRequest(), which requests the rest
    }
}

// Called when all bytes of a package have arrived. Unpacks it on another thread.
void PackageTransfer::Install() {
    state = State::Installing;
    const auto unpack = [package = package, places = places] { UnpackDownload(package, places); };
    // The transfer may be destroyed meanwhile, if nobody waits for the package any more. The package is unpacked nevertheless, so
    // `callbacks` must be called.
    const auto onUnpacked = [callbacks = callbacks, self = weak_from_this()](std::exception_ptr failure) {
        const bool shouldRetry = IsBroken(failure) && callbacks.recordDamage();   // true if it is damaged for the first time
        if (!failure) callbacks.installed();
        if (const auto transfer = self.lock()) transfer->EndInstall(failure, shouldRetry);
    };
    background.Run(unpack, onUnpacked);
}

// Called when a package has been unpacked, or when that has failed.
void PackageTransfer::EndInstall(const std::exception_ptr& failure, bool shouldRetry) {
    if (IsDone()) return;   // the transfer has already failed, because the last bytes couldn't be written
    if (shouldRetry) {
        DownloadAgain();
    } else if (failure) {
        Fail(Engine::DescribeError(failure));
    } else {
        state = State::Installed;
    }
}

void PackageTransfer::DownloadAgain() {
    Engine::Log::Warning("the package {} is damaged, and is downloaded again", name);
    arrivedBytes = 0;
    SendRequest();
}

// Deletes what has been downloaded so far, so that the download starts from the beginning.
void PackageTransfer::DeletePart() {
    arrivedBytes = 0;
    RunInBackground([part = places.part] { fs::remove(part); });
}

// Ends the transfer. Code that waits for it gets the reason from GetError().
void PackageTransfer::Fail(const std::string& reason) {
    error = fmt::format("can't download the package {}: {}", name, reason);
    state = State::Failed;
    unwrittenBytes.clear();
    if (request) request->Abort();
}

}  // namespace Corvex
