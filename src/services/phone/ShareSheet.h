#pragma once

#include "game/device/IShareSheet.h"

namespace Services {

// Copies the shared text to the clipboard, so that the player can paste it into another app. Pictures are saved in the
// folder "shared" in the data folder.
class ShareSheet : public Corvex::IShareSheet {
public:
    void Share(const Message& message) override;
};

}  // namespace Services
