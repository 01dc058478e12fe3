#pragma once

#include "sdk/common/collections/FileSystemCache.h"
#include "sdk/common/executor/IExecutor.h"
#include "sdk/common/http/IHttpService.h"
#include "sdk/common/platform/TimeFunctions.h"

namespace Vantor::CommonSdk {

// A cached response, and how long it can be used. After that time, the server is asked whether the response has changed.
struct HttpCacheEntry {
    std::optional<std::string> eTag = {};
    HttpResponse<> response = {};
    std::int64_t expiration = -1;   // Unix milliseconds, or -1 to ask the server each time
    std::optional<std::string> lastModified = {};

    bool IsEmpty() const { return expiration < 0 && !lastModified && !eTag; }
};

// Stores the headers in the entry's own file, and the body in a second file. An entry without headers is invalid. So
// the headers are deleted before the body is replaced, and written last.
class HttpCachePersister : public ICachePersister<HttpCacheEntry> {
public:
    std::uint64_t Write(const std::filesystem::path& file, const HttpCacheEntry& entry) override;
    HttpCacheEntry Read(const std::filesystem::path& file) override;
};

// Caches the responses to GET requests. The header "X-VN-Cache" tells whether a response comes from the cache.
class CachedHttpService : public IHttpService {
public:
    using Cache = ICache<std::string, HttpCacheEntry>;   // the keys are URIs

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
