#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace Corvex {

// The part of "Sign in with Apple" that the game uses. All callbacks are called in a later frame.
class IAppleSignIn {
public:
    static inline std::shared_ptr<IAppleSignIn> instance;   // null if this service isn't available

    enum LoginOptions { IncludeFullName = 1, IncludeEmail = 2 };
    enum class CredentialState { Revoked, Authorized, NotFound, Transferred };
    struct Credential {
        std::string userId;
        std::optional<std::string> authorizationCode;   // must be kept secret
    };
    struct Error {
        int code = 0;
        std::string description, failureReason;
    };
    static constexpr int cancelledByUser = 1001;

    using Succeeded = std::function<void(const Credential& credential)>;
    using Failed = std::function<void(const Error& error)>;

    virtual ~IAppleSignIn() = default;
    virtual void LoginWithAppleId(int options, Succeeded succeeded, Failed failed) = 0;
    virtual void QuickLogin(Succeeded succeeded, Failed failed) = 0;   // logs in a known user without asking them
    virtual void GetCredentialState(const std::string& userId, std::function<void(CredentialState state)> answered) = 0;
    virtual void SetCredentialsRevokedCallback(std::function<void()> revoked) = 0;

    // Access the system's storage for secrets. Storing an empty secret deletes the old one.
    virtual void KeepSecret(const std::string& name, const std::string& secret) = 0;
    virtual std::string FindSecret(const std::string& name) const = 0;
};

}  // namespace Corvex
