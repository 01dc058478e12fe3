#pragma once

#include <string>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/content/BaseAddressable.h"

namespace Corvex::Offers {

// An item of a bundle, with its picture and its amount.
class GenericBundleItem : public Engine::Component {
public:
    virtual void UpdateItem(const Engine::SpriteRef& icon, const std::string& amountText, const Addressable& content);
    const Engine::Handle<Engine::Image>& GetIconImage() const { return iconImage; }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Image> iconImage;
    Engine::Handle<Engine::Text> amountTextField;   // may be null
};

}  // namespace Corvex::Offers
