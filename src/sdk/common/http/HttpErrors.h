#pragma once

#include <exception>
#include <stdexcept>
#include <string>

namespace Vantor::CommonSdk {

// What a request's future fails with. A status of the server is no failure.
class HttpServiceException : public std::runtime_error {
public:
    explicit HttpServiceException(const std::string& message, std::exception_ptr inner = {})
        : runtime_error(message), inner(std::move(inner)) {}

    const std::exception_ptr& GetInner() const { return inner; }   // what led to it, if anything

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
