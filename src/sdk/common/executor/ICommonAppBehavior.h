#pragma once

#include <string>

#include "sdk/common/Event.h"

namespace Vantor::CommonSdk {

// What the SDKs hear of the program around them.
class ICommonAppBehavior {
public:
    virtual ~ICommonAppBehavior() = default;

    Event<> onUpdate, onLateUpdate;                 // once a frame each
    Event<> onFixedUpdate;                          // fifty times a second of the game, at the beginning of frames
    Event<> onPause, onResume;
    Event<const std::string&> onNativeMessage;

    bool IsPaused() const { return isPaused; }

protected:
    void SetPaused(bool paused) {
        if (isPaused == paused) return;
        isPaused = paused;
        (paused ? onPause : onResume)();
    }

private:
    bool isPaused = false;
};

// For a host without the engine. It has no frames.
class CommonAppBehavior : public ICommonAppBehavior {
public:
    void Pause() { SetPaused(true); }
    void Resume() { SetPaused(false); }
};

}  // namespace Vantor::CommonSdk
