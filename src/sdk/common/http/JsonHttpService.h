#pragma once

#include "engine/core/JsonRecord.h"
#include "sdk/common/http/IHttpService.h"

namespace Vantor::CommonSdk {

// Sends and receives JSON. A record is only converted to JSON when its request is actually sent.
class JsonHttpService {
public:
    explicit JsonHttpService(std::shared_ptr<IHttpService> service) : service(std::move(service)) {}

    // Parses the response. Its `body` is empty after an error status, or if the server sent no body.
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

    // Returns the response without parsing it.
    template <class Body>
    IFuture<HttpResponse<>> Send(const HttpRequest<Body>& request) {
        if constexpr (std::same_as<Body, std::string>) {
            return SendBytes(request, /*isJson=*/false);
        } else {
            // The request can be sent several times, and `request.body` can create another record each time. So `bytes` is a
            // function, too, which converts the record of that time.
            HttpBody<std::string> bytes;
            if (request.body) bytes = [body = request.body] { return ToText(Engine::ToJson(*body.Get())); };
            return SendBytes(request.WithBody(bytes), /*isJson=*/true);
        }
    }

private:
    IFuture<HttpResponse<>> SendBytes(HttpRequest<> request, bool isJson);
    static std::string ToText(const Engine::Json& json);
    static void Parse(const HttpResponse<>& response, const std::function<void(const Engine::Json&)>& read);

    const std::shared_ptr<IHttpService> service;
};

}  // namespace Vantor::CommonSdk
