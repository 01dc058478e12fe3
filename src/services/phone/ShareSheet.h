#pragma once

#include "game/device/IShareSheet.h"

namespace Services {

// Where no other app takes it: a text is copied, for the player to paste wherever his friends are, and pictures are kept in a
// folder of his data.
class ShareSheet : public Corvex::IShareSheet {
public:
    void Share(const Message& message) override;
};

}  // namespace Services
