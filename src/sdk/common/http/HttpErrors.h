#pragma once

#include <exception>
#include <stdexcept>
#include <string>

namespace Vantor::CommonSdk {

// Base class of the exceptions for failed requests. Responses with an error status don't throw. Check
// HttpResponse::statusCode for them.
class HttpServiceException : public std::runtime_error {
public:
    explicit HttpServiceException(const std::string& message, std::exception_ptr inner = {})
        : runtime_error(message), inner(std::move(inner)) {}

    const std::exception_ptr& GetInner() const { return inner; }   // the original error, or null

private:
    std::exception_ptr inner;
};

class HttpServiceTimeoutException : public HttpServiceException {
public:
    explicit HttpServiceTimeoutException(const std::string& message = "The operation timed out")
        : HttpServiceException(message) {}
};

class HttpServiceOfflineException : public HttpServiceTimeoutException {
public:
    explicit HttpServiceOfflineException(const std::string& message = "Offline") : HttpServiceTimeoutException(message) {}
};

class HttpServiceUnauthorizedException : public HttpServiceException {
public:
    explicit HttpServiceUnauthorizedException(const std::string& message = "Unauthorized")
        : HttpServiceException(message) {}
};

class HttpServiceNotFoundException : public HttpServiceException {
public:
    explicit HttpServiceNotFoundException(const std::string& message = "Not found") : HttpServiceException(message) {}
};

class HttpServiceBadRequestException : public HttpServiceException {
public:
    explicit HttpServiceBadRequestException(const std::string& message = "Bad request")
        : HttpServiceException(message) {}
};

}  // namespace Vantor::CommonSdk
