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

// A package on its way to the device. All who wait for it hold it, and once the last one lets go it ends. What has arrived
// stays: the next attempt goes on from there, also after a new start.
class PackageTransfer : public std::enable_shared_from_this<PackageTransfer> {
public:
    struct Places {
        std::string url;
        std::filesystem::path part;     // what has arrived
        std::filesystem::path aside;    // unpacked, and not yet whole
        std::filesystem::path folder;   // where it belongs
    };
    struct Ends {   // called even if nobody waits any more
        std::function<void()> installed;
        std::function<bool()> cameBroken;   // all that its server has of it; answers whether it is worth another try
    };
    PackageTransfer(std::string name, const ContentCatalog::Package& package, Places places, BackgroundWork& background,
                    Ends ends);
    ~PackageTransfer();

    void Start();
    void Fail(const std::string& reason);
    void Step();   // each frame

    bool IsDone() const { return state == State::Installed || state == State::Failed; }
    bool IsInstalled() const { return state == State::Installed; }
    const std::string& GetError() const { return error; }
    std::int64_t GetSize() const { return package.size; }
    std::int64_t GetArrived() const { return arrived; }

private:
    enum class State { Waiting, Receiving, Installing, Installed, Failed };

    void Run(std::function<void()> work, void (PackageTransfer::*then)());
    void Request();
    void Receive(std::string_view bytes);
    void EndRequest();
    void WriteReceived();
    void TryAgain(const std::string& reason);
    void Install();
    void BeginAnew();
    void DropPart();

    const std::string name;
    const ContentCatalog::Package package;
    const Places places;
    BackgroundWork& background;
    const Ends ends;

    State state = State::Waiting;
    std::shared_ptr<Engine::WebRequest> request;
    std::string received;         // not yet written
    std::int64_t arrived = 0;     // bytes
    int attempts = 0;
    double nextAt = 0;            // when to ask again, or to give up waiting
    std::string error;
};

}  // namespace Corvex
