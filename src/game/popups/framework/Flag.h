#pragma once

namespace Corvex::Popup {

// Holds a flag up for as long as it lives, so that a sequence that fails on its way leaves nothing locked.
class Flag {
public:
    explicit Flag(bool& flag) : flag(flag) { flag = true; }
    ~Flag() { flag = false; }
    Flag(const Flag&) = delete;
    Flag& operator=(const Flag&) = delete;

private:
    bool& flag;
};

}  // namespace Corvex::Popup
