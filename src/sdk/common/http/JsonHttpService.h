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

    // Sends a request, and returns the response without parsing it. The body of the request can be a record, which is sent as JSON,
    // or a text, which is sent as it is.
    template <class Body>
    IFuture<HttpResponse<>> Send(const HttpRequest<Body>& request) {
        if constexpr (std::same_as<Body, std::string>) {
            return SendBytes(request, /*isJson=*/false);
        } else {
            return SendBytes(request.WithBody(ToJsonBody(request.body)), /*isJson=*/true);
        }
    }

private:
    // Converts the body of a request from a record to JSON. If the request fails, it may be sent again later, and `body` can then
    // return a newer record. So the result contains a function, which runs each time the request is sent.
    template <class Body>
    static HttpBody<std::string> ToJsonBody(const HttpBody<Body>& body) {
        if (!body) return {};
        return [body] { return ToText(Engine::ToJson(*body.Get())); };
    }

    IFuture<HttpResponse<>> SendBytes(HttpRequest<> request, bool isJson);
    static std::string ToText(const Engine::Json& json);
    static void Parse(const HttpResponse<>& response, const std::function<void(const Engine::Json&)>& read);

    const std::shared_ptr<IHttpService> service;
};

}  // namespace Vantor::CommonSdk
