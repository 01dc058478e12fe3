#pragma once

namespace Corvex::Zuzivaz {

// Tells how many lives from other players are waiting in the inbox. The inbox implements this.
class IUnclaimedLives {
public:
    virtual ~IUnclaimedLives() = default;
    virtual int CountUnclaimedLives() const = 0;
};

}  // namespace Corvex::Zuzivaz
