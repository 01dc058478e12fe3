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
    const char* what() const noexcept override { return "the wait took too long"; }
};

class NullReferenceException : public std::exception {
public:
    const char* what() const noexcept override { return "there is nothing here"; }
};

class InvalidCastException : public std::exception {
public:
    const char* what() const noexcept override { return "the value is of another type"; }
};

std::string GetMessage(const std::exception_ptr& error);

}  // namespace Vantor::CommonSdk
