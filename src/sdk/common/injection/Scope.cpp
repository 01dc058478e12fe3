#include "sdk/common/injection/Scope.h"

namespace Vantor::CommonSdk {
namespace {

std::shared_ptr<Scope>& GetDefault() {
    static auto& scope = *new std::shared_ptr<Scope>(Scope::Create());
    return scope;
}
std::shared_ptr<Scope>& GetOverride() {   // the scope that a `Current` object has made the current one, or null
    static auto& scope = *new std::shared_ptr<Scope>;
    return scope;
}

void CheckAlive(const Scope& scope) {
    if (scope.IsDisposed()) throw std::runtime_error("Scope already disposed!");
}

}  // namespace

void IInjector::Init() {
    if (std::exchange(isInitialized, true)) return;
    InternalInit();
    PostInit();
}

// A scope is a group of SDKs that work together. This ends all of them, for example when the game starts again.
void Scope::Dispose() {
    const auto self = shared_from_this();   // the lines below can release the last other pointers to this object
    isDisposed = true;
    for (auto& injector : injectors) injector->Dispose();   // each injector owns the services of one SDK
    injectors.clear();
    // SDKs that start later must not join this scope. So it must neither be the default scope nor the one that a `Current` object
    // has set.
    if (GetDefault() == self) GetDefault() = Create();
    if (GetOverride() == self) GetOverride().reset();
}

void Scope::FailMissing(const std::type_info& injector) {
    throw std::runtime_error("Injector " + Engine::DemangleTypeName(injector) + " must be explicitly initialized.");
}

Scope::Current::Current(std::shared_ptr<Scope> scope) {
    CheckAlive(*scope);
    previous = std::exchange(GetOverride(), std::move(scope));
}
Scope::Current::~Current() {
    const bool isGone = previous && previous->IsDisposed();
    GetOverride() = isGone ? nullptr : previous;
}

const std::shared_ptr<Scope>& Scope::GetCurrent() { return GetOverride() ? GetOverride() : GetDefault(); }

void Scope::SetDefault(std::shared_ptr<Scope> scope) {
    CheckAlive(*scope);
    GetDefault() = std::move(scope);
}

void Scope::ResetDefault() {
    const auto scope = GetDefault();
    scope->Dispose();
}

}  // namespace Vantor::CommonSdk
