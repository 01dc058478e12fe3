#include "game/events/offers/SkinnableText.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/text/FontStyle.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

REGISTER_COMPONENT(SkinnableText)

// Shows a text in the popup of an offer. Offers can have their own font styles, which may have to be downloaded. So the text first
// appears in its usual style, and changes when the offer's style has been loaded.
void SkinnableText::Set(const std::string& fontStyleAddress, const std::string& text) {
    SetText(text);
    const auto manager = DataFramework::Get<AddressableManager>();
    if (!manager->HasKey(fontStyleAddress)) return;   // the offer has no style for this text
    const auto useStyle = [self = Engine::Handle(this)](const auto& fontStyle) {
        if (self) self->template GetComponent<Engine::Text>()->SetFont(fontStyle->name);
    };
    manager->LoadAddressableAsset<Engine::FontStyle>(fontStyleAddress, useStyle);
}

// Each offer can have its own look, its "skin", with pictures that may have to be downloaded. Shows such a picture in `image`. If the
// skin has none for this place, or if it can't be downloaded, the image keeps the picture that it has.
void ShowSkinPicture(const Engine::Handle<Engine::Image>& image, const std::string& address) {
    const auto manager = DataFramework::Get<ZuzivazAddressableManager>();
    const bool isCatalogReady = manager->IsInitialized();   // if not, the skin may have a picture, and LoadOnImage() waits for it
    if (!isCatalogReady || manager->HasKey(address)) manager->LoadOnImage(address, image);
}

}  // namespace Corvex
