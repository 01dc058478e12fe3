#include "game/events/offers/SkinnableText.h"

#include <map>

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/text/FontStyle.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

REGISTER_COMPONENT(SkinnableText)

// Shows the text at once. The font style from the offer's skin follows when it has been loaded. If the skin has none, the text
// keeps the style from the template. This object is created again for each offer, so it never has to drop the style of an earlier
// skin.
void SkinnableText::Set(const std::string& fontStyleAddress, const std::string& text) {
    SetText(text);
    const auto manager = DataFramework::Get<AddressableManager>();
    if (!manager->HasKey(fontStyleAddress)) return;
    const auto useStyle = [self = Engine::Handle(this)](const auto& fontStyle) {
        if (self) self->template GetComponent<Engine::Text>()->SetFont(fontStyle->name);
    };
    manager->LoadAddressableAsset<Engine::FontStyle>(fontStyleAddress, useStyle);
}

namespace {

std::map<const Engine::Image*, std::string> awaited;   // the picture that each image is waiting for

// Returns false if the picture can't be loaded yet: either the catalog of downloadable content isn't
// ready, or the picture has to be downloaded and there is no network.
bool CanLoadNow(const std::string& address) {
    const auto manager = DataFramework::Get<AddressableManager>();
    if (!manager->IsInitialized()) return false;
    if (Engine::Platform::IsNetworkReachable()) return true;
    const bool mustBeDownloaded = manager->HasKey(address) && !manager->IsOnDevice(address);
    return !mustBeDownloaded;
}

// Returns true if the image is waiting until this picture can be loaded. Returns false if it has been given another picture since.
bool IsAwaiting(const Engine::Image& image, const std::string& address) {
    const auto found = awaited.find(&image);
    return found != awaited.end() && found->second == address;
}

// Popups of offers can have pictures in the style of the offer, its "skin". These pictures may have to be downloaded, which isn't
// possible without a network. So this function waits until the picture at `address` can be loaded, and then shows it in `image`.
Engine::Routine ShowWhenLoadable(Engine::Handle<Engine::Image> image, std::string address) {
    if (!image->GetSprite()) image->SetEnabled(false);   // without a picture, it would be drawn as a plain area
    while (!CanLoadNow(address)) {
        co_await Engine::RealSeconds{0.2};   // CanLoadNow() is too slow to be called in each frame
        const bool isStillWanted = image && IsAwaiting(*image, address);   // false if `image` has to show another picture by now
        if (!isStillWanted) co_return;
    }
    // Not every skin has a picture for this place. In that case, the image looks as it does without a skin, even if it is only a
    // plain area.
    const bool hasSkinPicture = DataFramework::Get<AddressableManager>()->HasKey(address);
    if (!hasSkinPicture) image->SetEnabled(true);
    ShowSkinPicture(image, address);   // doesn't change the image if there is no such picture
}

}  // namespace

// Shows a picture from an offer's skin, as soon as it can be loaded. If the skin has no such picture, the image keeps its old one.
// `awaited` remembers the latest picture for each image, so that an earlier request doesn't replace it.
void ShowSkinPicture(const Engine::Handle<Engine::Image>& image, const std::string& address) {
    const auto manager = DataFramework::Get<ZuzivazAddressableManager>();
    if (!image) return;
    if (!CanLoadNow(address)) {
        awaited[&*image] = address;
        manager->StartRoutine(ShowWhenLoadable(image, address));
        return;
    }
    awaited.erase(&*image);
    if (manager->HasKey(address)) manager->LoadOnImage(address, image);
}

}  // namespace Corvex
