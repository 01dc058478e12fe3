#pragma once

#include "sdk/common/collections/FileSystemCache.h"
#include "sdk/common/executor/IExecutor.h"
#include "sdk/common/http/IHttpService.h"
#include "sdk/common/platform/TimeFunctions.h"

namespace Vantor::CommonSdk {

// An answer, and how long it may be served without asking again. After that the server is asked whether it still holds.
struct HttpCacheEntry {
    std::optional<std::string> eTag = {};
    HttpResponse<> response = {};
    std::int64_t expiration = -1;   // Unix milliseconds; -1: ask each time
    std::optional<std::string> lastModified = {};

    bool IsEmpty() const { return expiration < 0 && !lastModified && !eTag; }
};

// The headers are in the entry's file, the body in one beside it. An entry without headers is none, so they are removed
// first and written last.
class HttpCachePersister : public ICachePersister<HttpCacheEntry> {
public:
    std::uint64_t Write(const std::filesystem::path& file, const HttpCacheEntry& entry) override;
    HttpCacheEntry Read(const std::filesystem::path& file) override;
};

// Keeps the answers to GET requests, and marks those that it hands out with where they come from.
class CachedHttpService : public IHttpService {
public:
    using Cache = ICache<std::string, HttpCacheEntry>;   // by address

    static constexpr const char* cacheHeader = "X-VN-Cache";
    static constexpr const char* hit = "hit";
    static constexpr const char* miss = "miss";

    CachedHttpService(std::shared_ptr<IHttpService> service, std::shared_ptr<IExecutor> executor,
                      std::shared_ptr<Cache> httpCache,
                      std::shared_ptr<const ITimeFunctions> timeFunctions = TimeFunctions::GetInstance())
        : service(std::move(service)), executor(std::move(executor)), httpCache(std::move(httpCache)),
          timeFunctions(std::move(timeFunctions)) {}

    IFuture<HttpResponse<>> Request(const HttpRequest<>& request) override;

    void Invalidate(const Uri& uri) { httpCache->Invalidate(uri.GetText()); }
    void InvalidateAll() { httpCache->InvalidateAll(); }

private:
    const std::shared_ptr<IHttpService> service;
    const std::shared_ptr<IExecutor> executor;
    const std::shared_ptr<Cache> httpCache;
    const std::shared_ptr<const ITimeFunctions> timeFunctions;
};

bool IsFromCache(const HttpResponse<>& response);

}  // namespace Vantor::CommonSdk
