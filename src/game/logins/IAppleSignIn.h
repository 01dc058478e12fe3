#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace Corvex {

// The system's Sign in with Apple, as far as the game uses it. It answers in a later frame.
class IAppleSignIn {
public:
    static inline std::shared_ptr<IAppleSignIn> instance;   // none where there is no such service

    enum LoginOptions { IncludeFullName = 1, IncludeEmail = 2 };
    enum class CredentialState { Revoked, Authorized, NotFound, Transferred };
    struct Credential {
        std::string userId;
        std::optional<std::string> authorizationCode;   // secret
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
    virtual void QuickLogin(Succeeded succeeded, Failed failed) = 0;   // without asking who is known
    virtual void GetCredentialState(const std::string& userId, std::function<void(CredentialState state)> answered) = 0;
    virtual void SetCredentialsRevokedCallback(std::function<void()> revoked) = 0;

    // The system's store for secrets. An empty one is deleted.
    virtual void KeepSecret(const std::string& name, const std::string& secret) = 0;
    virtual std::string FindSecret(const std::string& name) const = 0;
};

}  // namespace Corvex
