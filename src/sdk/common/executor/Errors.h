#pragma once

#include <exception>
#include <string>

namespace Vantor::CommonSdk {

class FutureCancelledException : public std::exception {
public:
    const char* what() const noexcept override { return "the future was cancelled"; }
};

class TimeoutException : public std::exception {
public:
    const char* what() const noexcept override { return "timed out"; }
};

class NullReferenceException : public std::exception {
public:
    const char* what() const noexcept override { return "null reference"; }
};

class InvalidCastException : public std::exception {
public:
    const char* what() const noexcept override { return "the value has another type"; }
};

std::string GetMessage(const std::exception_ptr& error);

}  // namespace Vantor::CommonSdk
