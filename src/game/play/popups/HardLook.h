#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"

namespace Corvex::Zuzivaz {

class LevelData;
struct LevelContext;

// The frame of a popup that belongs to a level: those that are marked hard have other pictures and letters.
class HardLook : public Engine::Component {
public:
    void Show(const LevelData* level, const LevelContext* context);   // either may be missing
    bool IsHard() const { return isHard; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    std::vector<Engine::Handle<Engine::Image>> regularImages;
    std::vector<Engine::SpriteRef> regularSprites, hardSprites;   // the former are those that the images begin with
    Engine::Handle<Engine::Text> headerText;
    std::string normalFont, hardFont = "HardBanner";
    bool isHard = false;
};

}  // namespace Corvex::Zuzivaz
