#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"

namespace Corvex::Zuzivaz {

// The frame of a popup that belongs to a level: those that are marked hard have other pictures and letters.
class HardLook : public Engine::Component {
public:
    void Show(bool isHard);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    std::vector<Engine::Handle<Engine::Image>> regularImages;
    std::vector<Engine::SpriteRef> regularSprites, hardSprites;   // the former are those that the images begin with
    Engine::Handle<Engine::Text> headerText;
    std::string normalFont, hardFont = "HardBanner";
};

}  // namespace Corvex::Zuzivaz
