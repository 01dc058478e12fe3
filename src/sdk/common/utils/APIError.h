#pragma once

#include <exception>
#include <stdexcept>
#include <string>

namespace Vantor::CommonSdk {

// An error of the SDKs. It can have an error code or an inner error.
class APIError : public std::runtime_error {
public:
    explicit APIError(const std::string& message = "General Error", std::exception_ptr inner = {})
        : runtime_error(message), inner(std::move(inner)) {}
    explicit APIError(int code, const std::string& message = "Error with code.") : runtime_error(message), code(code) {}

    int GetCode() const { return code; }
    const std::exception_ptr& GetInner() const { return inner; }

private:
    int code = 0;
    std::exception_ptr inner;
};

}  // namespace Vantor::CommonSdk
