#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"

namespace Corvex::Zuzivaz {

class LevelData;
struct LevelContext;

// Gives a popup different pictures and a different font if its level is marked as hard.
class HardLook : public Engine::Component {
public:
    void AdaptTo(const LevelData* level, const LevelContext* context);   // both may be null
    bool IsHard() const { return isHard; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    std::vector<Engine::Handle<Engine::Image>> regularImages;
    std::vector<Engine::SpriteRef> regularSprites, hardSprites;   // regularSprites are the original pictures
    Engine::Handle<Engine::Text> headerText;
    std::string normalFont, hardFont = "HardBanner";
    bool isHard = false;
};

}  // namespace Corvex::Zuzivaz
