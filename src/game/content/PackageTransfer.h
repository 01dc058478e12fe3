#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "game/content/BackgroundWork.h"
#include "game/content/ContentCatalog.h"

namespace Engine {
class WebRequest;
}

namespace Corvex {

// Downloads a package and unpacks it. All code that waits for the package shares this object, and the download stops
// when the object is destroyed. The part that has arrived stays on the device. The next attempt continues from
// there, even after a restart of the game.
class PackageTransfer : public std::enable_shared_from_this<PackageTransfer> {
public:
    struct Places {
        std::string url;
        std::filesystem::path part;              // unfinished download
        std::filesystem::path temporaryFolder;   // for unpacking
        std::filesystem::path folder;            // final folder of the package
    };
    struct Callbacks {   // called even if the transfer was destroyed
        std::function<void()> installed;
        std::function<bool()> recordDamage;   // called if the package is damaged; returns true if it should be downloaded again
    };
    PackageTransfer(std::string name, const ContentCatalog::Package& package, Places places, BackgroundWork& background,
                    Callbacks callbacks);
    ~PackageTransfer();

    void Start();
    void Fail(const std::string& reason);
    void Step();   // call this in every frame

    bool IsDone() const { return state == State::Installed || state == State::Failed; }
    bool IsInstalled() const { return state == State::Installed; }
    const std::string& GetError() const { return error; }
    std::int64_t GetSize() const { return package.size; }
    std::int64_t GetArrived() const { return arrivedBytes; }

private:
    enum class State { Waiting, Receiving, Installing, Installed, Failed };

    void RunInBackground(std::function<void()> work);
    void SendRequest();
    void Receive(std::string_view bytes);
    void StartAgainIfServerDoes();
    void EndRequest();
    void WriteReceived();
    void RetryLater(const std::string& reason);
    void Install();
    void EndInstall(const std::exception_ptr& failure, bool shouldRetry);
    void DownloadAgain();
    void DeletePart();

    const std::string name;
    const ContentCatalog::Package package;
    const Places places;
    BackgroundWork& background;
    const Callbacks callbacks;

    State state = State::Waiting;
    std::shared_ptr<Engine::WebRequest> request;
    std::string unwrittenBytes;     // bytes that haven't been written to the disk yet
    std::int64_t arrivedBytes = 0;  // of the whole package, including earlier attempts
    int attempts = 0;
    double deadline = 0;          // time of the next attempt, or of the timeout
    std::string error;
};

}  // namespace Corvex
