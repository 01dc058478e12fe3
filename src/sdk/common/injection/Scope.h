#pragma once

#include <functional>
#include <map>
#include <memory>
#include <stdexcept>
#include <typeindex>
#include <vector>

#include "engine/core/Log.h"

namespace Vantor::CommonSdk {

// Owns the services of one SDK, each made at first use.
class IInjector {
public:
    virtual ~IInjector() = default;

    void Init();   // once; also if it fails
    virtual void Dispose() {}

protected:
    virtual void InternalInit() {}
    virtual void PostInit() {}

private:
    bool isInitialized = false;
};

// The injectors that belong together, one of each type. While a scope looks for one or makes it, it is the current scope, so
// that what one SDK needs of others comes from the same place. All of this happens on the main thread.
class Scope : public std::enable_shared_from_this<Scope> {
public:
    static std::shared_ptr<Scope> Create() { return std::shared_ptr<Scope>(new Scope); }

    // The first one of that type. If there is none it is made and initialised, or, without a function for it, missed.
    template <class T>
    std::shared_ptr<T> GetInjector(const std::function<std::shared_ptr<T>()>& create = {}) {
        const Current current(shared_from_this());
        for (auto& injector : injectors) {
            if (auto found = std::dynamic_pointer_cast<T>(injector)) return found;
        }
        if (!create) {
            throw std::runtime_error("Injector " + Engine::DemangleTypeName(typeid(T)) + " must be explicitly initialized.");
        }
        auto made = create();
        injectors.push_back(made);
        made->Init();
        return made;
    }

    bool IsDisposed() const { return isDisposed; }
    void Dispose();   // all injectors, in the order in which they came

    // The scope is the current one for as long as this lives. Throws if it was disposed.
    class Current {
    public:
        explicit Current(std::shared_ptr<Scope> scope);
        ~Current();
        Current(const Current&) = delete;
        Current& operator=(const Current&) = delete;

    private:
        std::shared_ptr<Scope> previous;
    };

    static const std::shared_ptr<Scope>& GetCurrent();   // the default one, unless another is at work
    static void SetDefault(std::shared_ptr<Scope> scope);
    static void ResetDefault();                          // disposes it; each start of the game begins so

private:
    Scope() = default;

    std::vector<std::shared_ptr<IInjector>> injectors;
    bool isDisposed = false;
};

}  // namespace Vantor::CommonSdk
