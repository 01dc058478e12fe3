#pragma once

#include <string>

#include "sdk/common/Event.h"

namespace Vantor::CommonSdk {

// Tells the SDKs about frames, pauses and messages of the native side.
class ICommonAppBehavior {
public:
    virtual ~ICommonAppBehavior() = default;

    Event<> onUpdate, onLateUpdate;                 // once per frame
    Event<> onFixedUpdate;                          // 50 times per second of game time, before onUpdate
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

// For programs without the engine. These have no frames, so the update events are never raised.
class CommonAppBehavior : public ICommonAppBehavior {
public:
    void Pause() { SetPaused(true); }
    void Resume() { SetPaused(false); }
};

}  // namespace Vantor::CommonSdk
