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

// Asks the player as whom they want to log in. When the popup closes, `chosen` gets the id of this person. The id is empty if the
// player has chosen nobody.
void PopupAccountSheet::Show(Corvex::ThirdPartyLoginTypes provider, Chosen chosen) {
    AccountSheetData data;
    data.questionKey = GetQuestionKey(provider);
    // The popup writes the player's choice to `chosenPersonId`, which it shares with this function.
    data.onClose = [chosenPersonId = data.chosenPersonId, chosen = std::move(chosen)] { chosen(*chosenPersonId); };
    PopupManager::GetInstance().ShowPopup<PopupAccountSheet>(Corvex::Popup::OpenFlags::None, data);
}

void PopupAccountSheet::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, row, people, question);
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
        personRow.SetActive(true);
    }
}

// Logs the player in as this person: closes the popup, which then passes the id to the caller of Show().
void PopupAccountSheet::Choose(const std::string& personId) {
    if (!chosenPersonId) return;   // null if the popup wasn't opened with Show()
    const bool isSecondTap = !chosenPersonId->empty();   // the popup is already closing
    if (isSecondTap) return;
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
