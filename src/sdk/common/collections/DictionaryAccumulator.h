#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Enum.h"
#include "engine/core/Json.h"
#include "sdk/common/executor/ExecutorExtensions.h"
#include "sdk/common/logging/Logger.h"

namespace Vantor::CommonSdk {

template <class Key, class Value>
struct DictionaryAccumulatorError {
    std::optional<Key> key = {};
    std::optional<Value> value = {};
    std::optional<std::string> error = {};   // errors without a text aren't logged
    std::optional<LogLevel> logLevel = {};
};

std::string ToLogText(const std::string& text);
std::string ToLogText(const Engine::Json& value);
// Returns the name of an enum value, or the digits of a number.
template <class T>
    requires(std::is_enum_v<T> || std::is_arithmetic_v<T>)
std::string ToLogText(T value) {
    if constexpr (std::is_enum_v<T>) {
        return Engine::ToName(value);
    } else {
        return fmt::to_string(value);
    }
}

// Merges the dictionaries of several providers, which can be asynchronous. A provider that throws is logged and
// skipped. But if the future of a provider fails, the merged future fails, too.
template <class Key, class Value>
class DictionaryAccumulator {
public:
    using Dictionary = std::map<Key, Value>;
    using Error = DictionaryAccumulatorError<Key, Value>;
    using Errors = std::vector<Error>;
    using ErrorHandler = std::function<void(const Errors& errors)>;
    using KeyValidator = std::function<std::optional<std::string>(const Key& key, const Value& value)>;
    using DictionaryValidator = std::function<Errors(const Dictionary& dictionary)>;

    explicit DictionaryAccumulator(std::shared_ptr<IExecutor> executor, ErrorHandler errorHandler = {})
        : executor(std::move(executor)), errorHandler(std::move(errorHandler)) {}

    using Token = std::pair<bool, int>;
    // Adds a source of entries for the merged dictionary. `provide` returns a dictionary, or a future of one. The future can be
    // null if there is nothing to add. Two providers shouldn't return the same key. If they do, an error is logged, and the value
    // that arrives last is used. Returns a token for RemoveProvider().
    template <class F>
    Token AddProvider(F provide) {
        constexpr bool returnsFuture = std::is_base_of_v<AnyFuture, std::invoke_result_t<F&>>;
        // `providers` is sorted by the tokens, and this is the order of the calls. Providers that return a future come first, so
        // that their work has already started when the others are called.
        const Token token(/*isCalledLater=*/!returnsFuture, ++lastToken);
        if constexpr (returnsFuture) {
            providers[token] = std::move(provide);
        } else {   // wrap the dictionary in a future, so that all providers can be treated alike
            providers[token] = [executor = executor, provide = std::move(provide)]() mutable {
                return ExecutorExtensions::CompletedFuture<Dictionary>(*executor, provide());
            };
        }
        return token;
    }
    void RemoveProvider(const Token& token) { providers.erase(token); }

    // Errors that a validator finds are passed to the error handler. The invalid entry stays in the dictionary.
    void AddKeyValidator(const Key& key, KeyValidator validate) { keyValidators[key] = std::move(validate); }
    void AddDictionaryValidator(DictionaryValidator validate) { dictionaryValidators.push_back(std::move(validate)); }

    // Asks all providers for their dictionaries, waits until they have arrived, and merges them into one. If `recompute` is false,
    // returns the future of the previous call instead, even if it has failed.
    IFuture<Dictionary> AccumulateFuture(bool recompute) {
        if (last && !recompute) return last;
        FutureCollector<Dictionary> collector(*executor);   // waits for several futures
        for (auto& [token, provide] : std::map(providers)) {   // a copy, because providers can add or remove others
            Attempt([&] {
                const IFuture<Dictionary> dictionary = provide();
                if (dictionary) collector.Add(dictionary);   // null if this provider has nothing to add
            }, "Problem executing provider");
        }
        const auto merge = [this, life = std::weak_ptr(life)](const FutureCollectorValue<Dictionary>& dictionaries) {
            if (life.expired()) throw FutureCancelledException();   // this object was destroyed in the meantime
            return Merge(dictionaries.completed);
        };
        last = collector.Build().Then(merge);
        return last;
    }
    Dictionary Accumulate(bool recompute) { return AccumulateFuture(recompute).Get(30'000); }

    const Errors& GetValidationErrors() const { return errors; }   // errors in the dictionary that was merged last

private:
    static const Logger& GetLog() {
        static const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Collections.DictionaryAccumulator");
        return log;
    }
    // Runs `work`. If it throws, logs the error and continues.
    template <class F>
    static void Attempt(F work, std::string_view what) {
        try {
            work();
        } catch (...) {
            const auto error = std::current_exception();
            GetLog().Error(error, fmt::format("{}: {}", what, GetMessage(error)));
        }
    }

    // Joins the dictionaries of all providers. Validators then check the result, for example whether an important key is missing.
    // The errors that they find are passed to `errorHandler`, but don't change the result.
    Dictionary Merge(const std::vector<Dictionary>& dictionaries) {
        Errors found;
        Dictionary merged;
        for (auto& dictionary : dictionaries) {
            for (auto& [key, value] : dictionary) {
                if (merged.contains(key)) {
                    GetLog().Error(
                        fmt::format("Multiple DictionaryAccumulatorProviders returned key `{}`!", ToLogText(key)));
                }
                Validate(key, value, found);
                merged.insert_or_assign(key, value);   // if several providers have returned the key, the last value stays
            }
        }
        for (auto& validate : dictionaryValidators) {
            Attempt([&] { std::ranges::move(validate(merged), std::back_inserter(found)); }, "Validation failed");
        }
        errors = std::move(found);
        if (errorHandler) errorHandler(errors);
        return merged;
    }
    // Checks one entry if there is a validator for its key. Adds the error to `found`.
    void Validate(const Key& key, const Value& value, Errors& found) {
        const auto validator = keyValidators.find(key);
        if (validator == keyValidators.end() || !validator->second) return;
        Attempt([&] {
            if (const auto error = validator->second(key, value)) found.push_back({key, std::optional<Value>(value), *error});
        }, fmt::format("Validation failed for key '{}', value '{}'", ToLogText(key), ToLogText(value)));
    }

    const std::shared_ptr<IExecutor> executor;
    const ErrorHandler errorHandler;
    std::map<Token, std::function<IFuture<Dictionary>()>> providers;   // providers that return futures come first
    int lastToken = 0;
    std::map<Key, KeyValidator> keyValidators;
    std::vector<DictionaryValidator> dictionaryValidators;
    IFuture<Dictionary> last;
    Errors errors;
    const std::shared_ptr<bool> life = std::make_shared<bool>();   // lets late providers notice that this object was destroyed
};

// An error handler that logs one line for each error.
template <class Key, class Value>
class DictionaryAccumulatorValidationLogger {
public:
    DictionaryAccumulatorValidationLogger(const std::string& prefix, LogLevel defaultLogLevel, const Logger& logger)
        : prefix(prefix.empty() ? "" : prefix + ":"), defaultLogLevel(defaultLogLevel), logger(&logger) {}

    // Logs the errors that validators have found, for example "Validation error for key 'a', value '1': too small".
    void operator()(const std::vector<DictionaryAccumulatorError<Key, Value>>& errors) const {
        for (auto& [key, value, text, level] : errors) {
            if (!text) continue;   // the validator hasn't described the error, so there is nothing to log
            logger->Log(level.value_or(defaultLogLevel), /*error=*/{},
                        fmt::format("{}Validation error{}: {}", prefix, DescribeEntry(key, value), *text));
        }
    }

private:
    // Returns the middle of a log line, for example " for key 'a', value '1'". It is empty if the error isn't about an entry.
    static std::string DescribeEntry(const std::optional<Key>& key, const std::optional<Value>& value) {
        std::string entry;
        if (key) entry = fmt::format("key '{}'", ToLogText(*key));
        if (key && value) entry += ", ";
        if (value) entry += fmt::format("value '{}'", ToLogText(*value));
        return entry.empty() ? "" : " for " + entry;
    }

    std::string prefix;
    LogLevel defaultLogLevel;
    const Logger* logger;
};

}  // namespace Vantor::CommonSdk
