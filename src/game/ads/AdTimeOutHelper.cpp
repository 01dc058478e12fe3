#include "game/ads/AdTimeOutHelper.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/GoogleBackButtonManager.h"

namespace Corvex {

REGISTER_COMPONENT(AdTimeOutHelper)

void AdTimeOutHelper::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, timeOutCanvas, timeOutButton); }

void AdTimeOutHelper::OnCreate() { timeOutButton->clicked.Add(this, &AdTimeOutHelper::ReleaseAll); }

// Ads cover everything else, so this component handles the phone's back button before all others.
void AdTimeOutHelper::OnStart() {
    DataFramework::Get<GoogleBackButtonManager>()->RegisterListener(*this, BackButtonListener::AdmobInterstitial);
}

bool AdTimeOutHelper::OnGoogleBackButtonPressed() {
    if (activeTimeOuts.empty()) return true;   // no ad is open, so the back button has its usual effect
    ReleaseAll();
    return false;
}

void AdTimeOutHelper::StartListeningForTimeOut(const void* ad) {
    activeTimeOuts.insert(ad);
    timeOutCanvas->SetActive(true);
}

void AdTimeOutHelper::Deactivate(const void* ad) {
    if (activeTimeOuts.erase(ad) > 0 && activeTimeOuts.empty()) timeOutCanvas->SetActive(false);
}

void AdTimeOutHelper::ReleaseAll() {
    activeTimeOuts.clear();
    timeOutCanvas->SetActive(false);
}

}  // namespace Corvex
