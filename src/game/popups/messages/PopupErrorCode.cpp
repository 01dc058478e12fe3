#include "game/popups/messages/PopupErrorCode.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/records/AppRecords.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::AnalyticsDataEntry;

REGISTER_COMPONENT(PopupErrorCode)

void PopupErrorCode::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, messageText);
}

void PopupErrorCode::UpdatePopup(const PopupData& newData) {
    data = Expect<PopupErrorCodeData>(newData);
    if (data) messageText->SetText(data->errorCode.Localize(true));
}

// Adds the details of the error to the analytics event that reports this popup.
void PopupErrorCode::FillViewAnalytics(AnalyticsDataDispatching::AnalyticsNavigationData& view) {
    if (!data) return;
    const ComposedErrorCode& error = data->errorCode;
    const auto add = [&](const char* key, auto value) { view.GetDataDict()[key] = AnalyticsDataEntry(std::move(value)); };
    add("popup.errorCode", error.ToString());
    if (!error.originJsonData.is_null()) add("popup.errorJsonData", error.originJsonData.dump());
    if (const auto& failedRequest = error.originCFException) {   // a CloudFrontException
        add("popup.errorCFException.message", std::string(failedRequest->what()));
        add("popup.errorCFException.responseCode", failedRequest->responseCode);
        add("popup.errorCFException.responseText", failedRequest->responseText);
    }
}

}  // namespace Corvex::Zuzivaz
