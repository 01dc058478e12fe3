#include "sdk/common/injection/Scope.h"

namespace Vantor::CommonSdk {
namespace {

std::shared_ptr<Scope>& GetDefault() {
    static auto& scope = *new std::shared_ptr<Scope>(Scope::Create());
    return scope;
}
std::shared_ptr<Scope>& GetOverride() {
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

// Ends all SDKs of this scope. If it is the default scope, a new one replaces it.
void Scope::Dispose() {
    const auto self = shared_from_this();   // keeps this object alive until the end
    isDisposed = true;
    for (auto& injector : injectors) injector->Dispose();
    injectors.clear();
    if (GetDefault() == self) GetDefault() = Create();
    if (GetOverride() == self) GetOverride().reset();   // the default scope is the current scope again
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
