#include "services/logins/PopupAccountSheet.h"

#include "engine/graphics/Image.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/foundation/extensions/Translation.h"
#include "game/popups/framework/PopupManager.h"
#include "services/logins/People.h"

namespace Services {

using Corvex::Popup::PopupManager;
using Corvex::Zuzivaz::PopupData;
using Engine::SceneObject;

REGISTER_COMPONENT(PopupAccountSheet)

namespace {

struct AccountSheetData : Corvex::Zuzivaz::PopupDataBase {
    std::string questionKey;
    std::shared_ptr<std::string> chosenPersonId = std::make_shared<std::string>();   // empty until the player chooses somebody
};

std::string GetQuestionKey(Corvex::ThirdPartyLoginTypes provider) { return "login_with_" + Engine::ToName(provider); }

}  // namespace

// Logins, for example with Facebook, are only simulated: a popup shows some invented people, and the player chooses whose account
// they want to use. When the popup closes, `chosen` is called with the id of this person, or with an empty text if the player has
// chosen nobody.
void PopupAccountSheet::Show(Corvex::ThirdPartyLoginTypes provider, Chosen chosen) {
    AccountSheetData data;
    data.questionKey = GetQuestionKey(provider);
    // The popup gets a shared pointer to this text, and writes the player's choice into it.
    data.onClose = [chosenPersonId = data.chosenPersonId, chosen = std::move(chosen)] { chosen(*chosenPersonId); };
    PopupManager::GetInstance().ShowPopup<PopupAccountSheet>(Corvex::Popup::OpenFlags::None, data);
}

void PopupAccountSheet::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, row, people, question);
}

// Lists the people as whom the player can log in, each with a button.
void PopupAccountSheet::OnCreate() {
    PopupBase::OnCreate();
    for (const Person& each : People::GetAll()) {
        SceneObject& personRow = SceneObject::Instantiate(*row, &*people);
        personRow.SetName(each.id);
        personRow.Find("Photo/Picture")->GetComponent<Engine::Image>()->SetSprite(
            Engine::Sprite::ReadPng(People::GetPhoto(each.id)));
        personRow.Find("Name")->GetComponent<Engine::Text>()->SetPlainText(each.name);
        personRow.GetComponent<Engine::Button>()->clicked.Add(*this, [this, id = each.id] { Choose(id); });
        personRow.SetActive(true);   // the template is inactive
    }
}

// Logins are only simulated: this popup shows some invented people, and the player has tapped the one whose account they want to
// use. Closes the popup. The caller of Show() then reads `chosenPersonId`, and logs the player in.
void PopupAccountSheet::Choose(const std::string& personId) {
    if (!chosenPersonId) return;   // null if the popup wasn't opened with Show()
    const bool isSecondTap = !chosenPersonId->empty();
    if (isSecondTap) return;   // the popup is already closing, and only the first tap counts
    *chosenPersonId = personId;
    ClosePopup();
}

void PopupAccountSheet::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<AccountSheetData>(newData);
    if (!data) return;
    chosenPersonId = data->chosenPersonId;
    question->SetText(Corvex::Translate(data->questionKey));
}

}  // namespace Services
