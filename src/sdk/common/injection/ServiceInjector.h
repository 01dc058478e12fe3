#pragma once

#include "sdk/common/injection/CommonInjector.h"
#include "sdk/common/settings/ServiceSettings.h"

namespace Vantor::CommonSdk {

// Base class of the SDKs' injectors. T is the interface of the SDK's main service. Injectors also have access to the
// services that all SDKs of their scope share.
//
//     class AuthInjector : public ConfigurableServiceInjector<IAuthService, AuthSettings> { … };
//
//     void AuthService::Init(settings) {
//         ScopedService::Init<IAuthService>([&] { return std::make_shared<AuthInjector>(settings); });
//     }
//     IAuthService& AuthService::Get() { return ScopedService::Get<IAuthService>(); }
template <class T>
class ServiceInjector : public IInjector {
public:
    const Lazy<std::shared_ptr<T>> service;

    // Disposes the main service if it was created. The shared services stay.
    void Dispose() override {
        if (service.IsMade()) DisposeService(**service);
    }

protected:
    explicit ServiceInjector(std::function<std::shared_ptr<T>()> makeService) : service(std::move(makeService)) {}

    virtual void DisposeService(T&) {}

    // These services have default settings if the game hasn't called EngineCommonService::Init() before.
    const std::shared_ptr<const CommonServices> services = CommonInjector::GetOrCreate()->GetServices();
};

template <class T, std::derived_from<ServiceSettings> Settings>
class ConfigurableServiceInjector : public ServiceInjector<T> {
public:
    const std::shared_ptr<Settings> serviceSettings;

protected:
    ConfigurableServiceInjector(std::shared_ptr<Settings> settings, std::function<std::shared_ptr<T>()> makeService)
        : ServiceInjector<T>(std::move(makeService)), serviceSettings(std::move(settings)) {}

    // Gives the SDK's settings access to those that all SDKs share.
    void InternalInit() override {
        if (serviceSettings) {
            serviceSettings->commonSettings = this->services->settings;
        } else {
            LoggerManager::GetLogger("Vantor.CommonSdk.Injection.ConfigurableServiceInjector")
                .Warn("ConfigurableServiceInjector " + Engine::DemangleTypeName(typeid(*this)) +
                      " does not define ServiceSettings!");
        }
    }
};

// Remembers in which scope each SDK was initialized.
class ScopedService {
public:
    // Starts the SDK whose main service is T, unless it is already running. `create` returns the object that owns its services.
    template <class T>
    static void Init(const std::function<std::shared_ptr<ServiceInjector<T>>()>& create) {
        if (IsInitialized<T>()) return;
        // A scope is a group of SDKs that work together. This SDK joins the current one. Get() must find it there later, even if
        // another scope is current by then.
        const std::shared_ptr<Scope> scope = Scope::GetCurrent();
        GetScopes()[typeid(T)] = scope;
        scope->GetInjector<ServiceInjector<T>>(create);   // calls `create`, and starts the SDK
    }

    template <class T>
    static bool IsInitialized() {
        const auto found = GetScopes().find(typeid(T));
        return found != GetScopes().end() && found->second && !found->second->IsDisposed();
    }

    // Returns the main service of an SDK. Throws if the SDK wasn't initialized.
    template <class T>
    static T& Get() {
        const auto found = GetScopes().find(typeid(T));
        if (found == GetScopes().end()) Scope::FailMissing(typeid(ServiceInjector<T>));
        const std::shared_ptr<Scope> scope = found->second;   // the group of SDKs to which this one belongs
        const auto injector = scope->GetInjector<ServiceInjector<T>>();
        const std::shared_ptr<T>& service = *injector->service;   // created when it is used for the first time
        return *service;
    }

private:
    static std::map<std::type_index, std::shared_ptr<Scope>>& GetScopes() {
        static auto& scopes = *new std::map<std::type_index, std::shared_ptr<Scope>>;
        return scopes;
    }
};

}  // namespace Vantor::CommonSdk
