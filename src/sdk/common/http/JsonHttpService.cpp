#include "sdk/common/http/JsonHttpService.h"

#include <nlohmann/json.hpp>

#include "engine/core/ParseJson.h"
#include "sdk/common/executor/Errors.h"
#include "sdk/common/logging/Logger.h"

namespace Vantor::CommonSdk {
namespace {

const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Http.JsonHttpService");

}  // namespace

IFuture<HttpResponse<>> JsonHttpService::SendBytes(HttpRequest<> request, bool isJson) {
    request.headers.emplace("Accept", "application/json");
    if (isJson) request.headers.emplace("Content-Type", "application/json");
    return service->Request(request);
}

std::string JsonHttpService::ToText(const Engine::Json& json) {
    return json.dump(-1, ' ', false, Engine::Json::error_handler_t::replace);
}

// Parses the body of a response, and passes it to `read`. If either fails, throws an HttpServiceException.
void JsonHttpService::Parse(const HttpResponse<>& response, const std::function<void(const Engine::Json&)>& read) {
    const std::string& text = response.GetBytes();
    const bool isSecret = response.request && response.request->isLoggingDisabled;
    if (!isSecret) log.Debug([&] { return "Deserializing JSON: " + text; }, "Deserialize");
    try {
        read(Engine::ParseJson(text));
    } catch (...) {
        // The parser's error would quote the response, which is secret.
        if (isSecret) throw HttpServiceException("Can't parse the response.");
        const auto error = std::current_exception();
        log.Error(error, "An error occurred deserializing JSON: " + text, "Deserialize");
        throw HttpServiceException(GetMessage(error), error);
    }
}

}  // namespace Vantor::CommonSdk
