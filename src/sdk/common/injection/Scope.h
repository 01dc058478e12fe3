#pragma once

#include <functional>
#include <map>
#include <memory>
#include <stdexcept>
#include <typeindex>
#include <vector>

#include "engine/core/Log.h"

namespace Vantor::CommonSdk {

// Creates and owns the services of one SDK. Each service is created on first use.
class IInjector {
public:
    virtual ~IInjector() = default;

    void Init();   // runs only once, even if it fails
    virtual void Dispose() {}

protected:
    virtual void InternalInit() {}
    virtual void PostInit() {}

private:
    bool isInitialized = false;
};

// A group of injectors, at most one of each type. While GetInjector() runs, its scope is the current scope. So if one
// SDK needs another SDK, both are in the same scope. Only use this on the main thread.
class Scope : public std::enable_shared_from_this<Scope> {
public:
    static std::shared_ptr<Scope> Create() { return std::shared_ptr<Scope>(new Scope); }

    // A scope is a group of SDKs that work together. Each SDK has an injector, which owns its services. This returns the injector
    // of the type T. If the scope has none, calls `create` and starts the SDK, or throws if `create` is empty.
    template <class T>
    std::shared_ptr<T> GetInjector(const std::function<std::shared_ptr<T>()>& create = {}) {
        const Current current(shared_from_this());   // if `create` starts other SDKs, they join this scope, too
        for (auto& injector : injectors) {
            if (auto found = std::dynamic_pointer_cast<T>(injector)) return found;
        }
        if (!create) FailMissing(typeid(T));
        auto newInjector = create();
        injectors.push_back(newInjector);   // before Init(), because that can already need this injector
        newInjector->Init();
        return newInjector;
    }
    [[noreturn]] static void FailMissing(const std::type_info& injector);   // throws the error for an SDK that wasn't initialized

    bool IsDisposed() const { return isDisposed; }
    void Dispose();   // disposes all injectors in the order in which they were created

    // Makes a scope the current one until this object is destroyed. Throws if the scope was disposed.
    class Current {
    public:
        explicit Current(std::shared_ptr<Scope> scope);
        ~Current();
        Current(const Current&) = delete;
        Current& operator=(const Current&) = delete;

    private:
        std::shared_ptr<Scope> previous;
    };

    static const std::shared_ptr<Scope>& GetCurrent();   // the default scope, unless a `Current` object exists
    static void SetDefault(std::shared_ptr<Scope> scope);
    static void ResetDefault();                          // disposes the default scope; each start of the game calls this

private:
    Scope() = default;

    std::vector<std::shared_ptr<IInjector>> injectors;
    bool isDisposed = false;
};

}  // namespace Vantor::CommonSdk
