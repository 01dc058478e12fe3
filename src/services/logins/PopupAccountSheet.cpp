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
    std::shared_ptr<std::string> person = std::make_shared<std::string>();   // set by the popup if the player chooses somebody
};

std::string GetQuestionKey(Corvex::ThirdPartyLoginTypes provider) { return "login_with_" + Engine::ToName(provider); }

}  // namespace

// Asks the player as whom they want to log in. The popup writes the answer into `data.person`. `chosen` gets it when the
// popup closes.
void PopupAccountSheet::Show(Corvex::ThirdPartyLoginTypes provider, Chosen chosen) {
    AccountSheetData data;
    data.questionKey = GetQuestionKey(provider);
    data.onClose = [person = data.person, chosen = std::move(chosen)] { chosen(*person); };
    PopupManager::GetInstance().ShowPopup<PopupAccountSheet>(Corvex::Popup::OpenFlags::None, data);
}

void PopupAccountSheet::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, row, people, question);
}

// Lists all people, with a button for each.
void PopupAccountSheet::OnCreate() {
    PopupBase::OnCreate();
    for (const Person& each : People::GetAll()) {
        SceneObject& personRow = SceneObject::Instantiate(*row, &*people);
        personRow.SetName(each.id);
        personRow.Find("Photo/Picture")->GetComponent<Engine::Image>()->SetSprite(
            Engine::Sprite::ReadPng(People::GetPhoto(each.id)));
        personRow.Find("Name")->GetComponent<Engine::Text>()->SetPlainText(each.name);
        personRow.GetComponent<Engine::Button>()->clicked.Add(*this, [this, id = each.id] {
            const bool canChoose = person && person->empty();   // false after the first tap
            if (!canChoose) return;
            *person = id;
            ClosePopup();
        });
        personRow.SetActive(true);
    }
}

void PopupAccountSheet::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<AccountSheetData>(newData);
    if (!data) return;
    person = data->person;
    question->SetText(Corvex::Translate(data->questionKey));
}

}  // namespace Services
