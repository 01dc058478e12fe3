#include "game/accounts/popups/PopupLanguages.h"

#include <algorithm>

#include "engine/core/Strings.h"
#include "engine/scene/Fields.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/device/LocalizationInitializer.h"
#include "game/foundation/extensions/Translation.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupLanguages)

namespace {

constexpr float DistanceBetweenItems = 115, ItemSizeBuffer = 14;
constexpr const char* LocaPrefix = "pu_languages_";

// Returns the language's own name, for example "Deutsch". If there is no text for it, returns `language`.
std::string GetLabel(const std::string& language) {
    const std::string key = Engine::ToLower(LocaPrefix + language);
    const std::string label = Translate(key);
    return label.empty() || label == key ? language : label;
}

}  // namespace

void PopupLanguages::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, scrollView, itemTemplate);
}

// Fills the list with a button for each language. OnDisable() removes the buttons again.
void PopupLanguages::OnEnable() {
    PopupBase::OnEnable();
    const auto languages = LocalizationInitializer::GetLanguages();
    scrollView->SetHeight(ItemSizeBuffer + DistanceBetweenItems * languages.size());
    const Engine::Vector2 firstPosition = itemTemplate->GetTransform().GetAnchoredPosition();
    for (const std::string& language : languages) {
        Engine::SceneObject& item = Engine::SceneObject::Instantiate(*itemTemplate, &*scrollView);
        item.SetName(language);
        item.GetTransform().SetAnchoredPosition(firstPosition - Engine::Vector2(0, DistanceBetweenItems * itemList.size()));
        item.GetComponentInChildren<Engine::Text>(/*withInactive=*/true)->SetText(GetLabel(language));
        item.GetComponent<Engine::Button>()->clicked.Add(*this, [this, language] { OnLanguageSelected(language); });
        item.SetActive(true);
        itemList.emplace_back(&item);
    }
}

void PopupLanguages::OnDisable() {
    for (const auto& item : std::exchange(itemList, {})) item->Destroy();
    PopupBase::OnDisable();
}

void PopupLanguages::OnLanguageSelected(const std::string& language) {
    ClosePopup();
    if (language == LocalizationInitializer::GetCurrentLanguage()) return;
    LocalizationInitializer::SetCurrentLanguage(language);
    ShowNotice(Translate("pu_languages_info"));   // says that the next start of the game uses the new language
}

}  // namespace Corvex::Zuzivaz
