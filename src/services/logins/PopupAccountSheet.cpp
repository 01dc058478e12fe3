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
    std::string provider;
    std::shared_ptr<std::string> person = std::make_shared<std::string>();
};

std::string GetProviderKey(Corvex::ThirdPartyLoginTypes provider) { return "login_with_" + Engine::ToName(provider); }

}  // namespace

void PopupAccountSheet::Show(Corvex::ThirdPartyLoginTypes provider, Chosen chosen) {
    AccountSheetData data;
    data.provider = GetProviderKey(provider);
    data.onClose = [person = data.person, chosen = std::move(chosen)] { chosen(*person); };
    PopupManager::GetInstance().ShowPU<PopupAccountSheet>(Corvex::Popup::OpenFlags::None, data);
}

void PopupAccountSheet::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, row, people, question);
}

void PopupAccountSheet::OnCreate() {
    PopupBase::OnCreate();
    for (const Person& each : People::GetAll()) {
        SceneObject& shown = SceneObject::Instantiate(*row, &*people);
        shown.SetName(each.id);
        shown.Find("Photo/Picture")->GetComponent<Engine::Image>()->SetSprite(
            Engine::Sprite::ReadPng(People::GetPhoto(each.id)));
        shown.Find("Name")->GetComponent<Engine::Text>()->SetPlainText(each.name);
        shown.GetComponent<Engine::Button>()->clicked.Add(*this, [this, id = each.id] {
            if (!person || !person->empty()) return;
            *person = id;
            ClosePU();
        });
        shown.SetActive(true);
    }
}

void PopupAccountSheet::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<AccountSheetData>(newData);
    if (!data) return;
    person = data->person;
    question->SetText(Corvex::Translate(data->provider));
}

}  // namespace Services
