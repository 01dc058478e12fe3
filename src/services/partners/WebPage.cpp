#include "services/partners/WebPage.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Services {

REGISTER_COMPONENT(WebPage)

void WebPage::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, address, closeButton); }

void WebPage::OnCreate() {
    PartnerScreen::OnCreate();
    closeButton->clicked.Add(*this, [this] { Close(); });
}

void WebPage::Show(const std::string& url) {
    // Hides the query, which is only meant for the server.
    Open<WebPage>("WebPage").address->SetPlainText(url.substr(0, url.find('?')));
}

}  // namespace Services
