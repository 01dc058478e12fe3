#pragma once

#include "engine/core/JsonRecord.h"
#include "sdk/common/http/IHttpService.h"

namespace Vantor::CommonSdk {

// Speaks JSON with a service. Records are written when the request goes out, so that one which never does costs nothing.
class JsonHttpService {
public:
    explicit JsonHttpService(std::shared_ptr<IHttpService> service) : service(std::move(service)) {}

    // Without a body of the server's, or with another status than a success, there is no typed one.
    template <class Answer, class Body>
    IFuture<HttpResponse<Answer>> Request(const HttpRequest<Body>& request) {
        return Send(request).Then([](const HttpResponse<>& response) {
            HttpResponse<Answer> typed{response, {}};
            if (response.IsSuccess() && !response.GetBytes().empty()) {
                Parse(response, [&](const Engine::Json& json) { typed.body = Engine::FromJson<Answer>(json); });
            }
            return typed;
        });
    }

    // For answers that nobody reads as JSON.
    template <class Body>
    IFuture<HttpResponse<>> Send(const HttpRequest<Body>& request) {
        if constexpr (std::same_as<Body, std::string>) {
            return SendBytes(request, false);
        } else {
            HttpBody<std::string> bytes;
            if (request.body) bytes = [body = request.body] { return ToText(Engine::ToJson(*body.Get())); };
            return SendBytes(request.WithBody(bytes), true);
        }
    }

private:
    IFuture<HttpResponse<>> SendBytes(HttpRequest<> request, bool isJson);
    static std::string ToText(const Engine::Json& json);
    static void Parse(const HttpResponse<>& response, const std::function<void(const Engine::Json&)>& read);

    const std::shared_ptr<IHttpService> service;
};

}  // namespace Vantor::CommonSdk
