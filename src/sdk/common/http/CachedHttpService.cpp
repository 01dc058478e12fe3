#include "sdk/common/http/CachedHttpService.h"

#include <charconv>

#include "engine/core/Strings.h"
#include "sdk/common/executor/ExecutorExtensions.h"
#include "sdk/common/logging/Logger.h"

namespace fs = std::filesystem;

namespace Vantor::CommonSdk {
namespace {

using Engine::Json;

const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Http.CachedHttpService");

fs::path GetBodyFile(const fs::path& file) { return file.parent_path() / ('.' + file.filename().string() + ".body"); }

Json ToJson(const std::optional<std::string>& text) { return text ? Json(*text) : Json(); }

std::optional<std::string> ReadText(const Json& json) {
    return json.is_null() ? std::nullopt : std::optional(json.get<std::string>());
}

std::optional<std::string> FindHeader(const HttpHeaders& headers, const char* name) {
    const auto found = headers.find(name);
    return found == headers.end() ? std::nullopt : std::optional(found->second);
}

// Parses a header such as "max-age=60, no-store". Returns the names of the directives with their values, which can be empty.
HttpHeaders ParseCacheControl(std::string_view header) {
    HttpHeaders directives;
    for (std::string_view piece : Engine::Split(header, ',')) {   // Split() also removes spaces
        if (piece.empty()) continue;
        const auto parts = Engine::Split(piece, '=');
        directives[std::string(parts[0])] = parts.size() > 1 ? parts[1] : "";
    }
    return directives;
}

// Returns until when a response can be used, in Unix milliseconds, or -1 if there is no valid "max-age".
std::int64_t GetExpiration(const HttpHeaders& directives, std::int64_t now) {
    const auto text = FindHeader(directives, "max-age");
    if (!text) return -1;
    std::int64_t seconds = 0, milliseconds = 0, expiration = 0;
    const auto [end, error] = std::from_chars(text->data(), text->data() + text->size(), seconds);
    const bool isNumber = error == std::errc() && end == text->data() + text->size();
    if (!isNumber || __builtin_mul_overflow(seconds, 1000, &milliseconds) ||
        __builtin_add_overflow(now, milliseconds, &expiration)) {
        return -1;
    }
    return expiration;
}

void LogEntry(const HttpCacheEntry& entry) {
    const auto describe = [&] {
        return fmt::format("HTTP Cache Entry: {{ETag:{},Expiration:{},LastModified:{},Response:{}}}", entry.eTag.value_or(""),
                           entry.expiration, entry.lastModified.value_or(""), ToText(entry.response));
    };
    log.Trace(describe, "CacheETag");
}

// Adds a header that tells whether the response comes from the cache.
HttpResponse<> WithCacheHeader(HttpResponse<> response, const char* hitOrMiss) {
    response.headers[CachedHttpService::cacheHeader] = hitOrMiss;
    return response;
}

// Stores a new response in the cache if its headers allow that.
void Store(CachedHttpService::Cache& cache, const HttpResponse<>& response, std::int64_t now) {
    const bool hasContent = response.statusCode == 200 || response.statusCode == 201;
    if (!hasContent || !response.request) return;
    const std::string& uri = response.request->uri.GetText();
    const auto directives = ParseCacheControl(FindHeader(response.headers, "Cache-Control").value_or(""));
    const HttpCacheEntry entry{.eTag = FindHeader(response.headers, "ETag"),
                               .response = WithCacheHeader(response, CachedHttpService::hit),   // for later requests
                               .expiration = GetExpiration(directives, now),
                               .lastModified = FindHeader(response.headers, "Last-Modified")};
    const bool canReuse = !entry.IsEmpty();   // false if the headers contain no expiration, ETag or date
    if (directives.contains("no-store") || !canReuse) return cache.Invalidate(uri);
    cache.Put(uri, entry);
    LogEntry(entry);
}

// The cache keeps a response (`entry`) until it expires, and then asks the server whether it is still right. This function runs if
// the server says yes. Its answer (`response`) has no body, but tells how long the cached response can be used from now on. Returns
// the entry with this new expiration, and saves it.
HttpCacheEntry Renew(CachedHttpService::Cache& cache, HttpCacheEntry entry, const HttpResponse<>& response, std::int64_t now) {
    const auto directives = ParseCacheControl(FindHeader(response.headers, "Cache-Control").value_or(""));
    const std::int64_t expiration = GetExpiration(directives, now);
    if (expiration == entry.expiration) return entry;
    if (directives.contains("no-store")) return entry;   // the server doesn't allow saving it
    if (!response.request) return entry;                 // the address is unknown, under which the entry must be saved
    entry.expiration = expiration;
    cache.Put(response.request->uri.GetText(), entry);
    LogEntry(entry);
    return entry;
}

// Logs whether the cache has a response for this address, and whether that response is still valid.
void LogLookup(const std::string& uri, const std::optional<HttpCacheEntry>& entry, std::int64_t now) {
    const auto describe = [&] {
        if (!entry) return "Cache miss for " + uri;
        if (entry->expiration < now) return "Expired cache hit for " + uri;
        return fmt::format("Cache hit for {}, expires in {} ms.", uri, entry->expiration - now);
    };
    log.Debug(describe, "Request");
}

// Adds headers to a request, which describe the response in the cache (`entry`). If this response is still right, the server only
// answers "not modified", instead of sending everything again.
HttpRequest<> AskForNewer(HttpRequest<> request, const std::optional<HttpCacheEntry>& entry) {
    if (entry && entry->eTag) request.headers["If-None-Match"] = *entry->eTag;
    if (entry && entry->lastModified) request.headers["If-Modified-Since"] = *entry->lastModified;
    return request;
}

// Called when the server has responded. Usually saves the response in the cache, and returns it. But if the server only says that
// the old response in the cache is still right, returns that one.
HttpResponse<> UpdateCache(CachedHttpService::Cache& cache, const std::optional<HttpCacheEntry>& entry,
                           const HttpResponse<>& response, std::int64_t now) {
    const bool isUnchanged = response.statusCode == 304 && entry;   // 304 means "not modified"
    if (isUnchanged) {
        log.Debug("GET returned 304, using cached response.", "Request");
        return Renew(cache, *entry, response, now).response;
    }
    Store(cache, response, now);
    return WithCacheHeader(response, CachedHttpService::miss);   // tells the caller that this response wasn't in the cache
}

// Converts a response to JSON, with everything that the cache must know about it, but without its body.
Json DescribeWithoutBody(const HttpCacheEntry& entry) {
    Json request;
    if (entry.response.request) {
        HttpRequest<> sent = *entry.response.request;
        sent.headers.erase("Authorization");   // contains a secret token
        request = ToStoredJson(sent);
    }
    return {
        {"ETag", ToJson(entry.eTag)},
        {"Response",
         {{"Headers", ToStoredJson(entry.response.headers)},
          {"StatusCode", entry.response.statusCode},
          {"Request", request},
          {"Body", nullptr}}},   // saved in a file of its own
        {"Expiration", entry.expiration},
        {"LastModified", ToJson(entry.lastModified)},
    };
}

}  // namespace

// Saves a response of a server for the cache. Its body gets a file of its own, and everything else is in `file`. Returns the total
// size of both.
std::uint64_t HttpCachePersister::Write(const fs::path& file, const HttpCacheEntry& entry) {
    // Invalid UTF-8 in the headers is replaced, because dump() would otherwise throw.
    const std::string text = DescribeWithoutBody(entry).dump(-1, ' ', false, Json::error_handler_t::replace);
    const std::string& body = entry.response.GetBytes();
    // Delete the old `file` before the body changes, and write the new one last. If the program is killed in between, `file` is
    // missing, and the response doesn't count as saved. Otherwise, the old headers could be used with the new body.
    fs::remove(file);
    Engine::Files::Write(GetBodyFile(file), body);
    Engine::Files::Write(file, text);
    return text.size() + body.size();
}

// Reads a response that Write() has saved. Throws if a file is missing or damaged.
HttpCacheEntry HttpCachePersister::Read(const fs::path& file) {
    const Json savedEntry = Json::parse(Engine::Files::Read(file).value());   // the body of the response has a file of its own
    const Json& response = savedEntry.at("Response");
    HttpCacheEntry entry{
        .eTag = ReadText(savedEntry.at("ETag")),
        .expiration = savedEntry.at("Expiration").get<std::int64_t>(),
        .lastModified = ReadText(savedEntry.at("LastModified")),
    };
    entry.response.statusCode = response.at("StatusCode").get<int>();
    entry.response.headers = ReadStoredHeaders(response.at("Headers"));
    entry.response.rawBody = std::make_shared<const std::string>(Engine::Files::Read(GetBodyFile(file)).value());
    if (const Json& request = response.at("Request"); !request.is_null()) {
        entry.response.request = std::make_shared<const HttpRequest<>>(ReadStoredRequest(request));
    }
    return entry;
}

// Sends a web request, unless the response is already known. Servers say how long each response stays valid, and the cache keeps it
// for future requests. After that time, this function asks the server whether the response has changed. If it hasn't, the server
// needn't send it again.
IFuture<HttpResponse<>> CachedHttpService::Request(const HttpRequest<>& request) {
    if (request.method != HttpRequestMethod::GET) return service->Request(request);   // only GET requests use the cache

    const std::string& uri = request.uri.GetText();
    const std::int64_t now = timeFunctions->GetCurrentTimeMillis();
    const auto entry = httpCache->Get(uri);
    if (!request.isLoggingDisabled) LogLookup(uri, entry, now);
    if (entry && entry->expiration >= now) return ExecutorExtensions::CompletedFuture(*executor, entry->response);

    const auto takeResponse = [cache = httpCache, time = timeFunctions, entry](const HttpResponse<>& response) {
        return UpdateCache(*cache, entry, response, time->GetCurrentTimeMillis());
    };
    return service->Request(AskForNewer(request, entry)).Then(takeResponse);
}

bool IsFromCache(const HttpResponse<>& response) {
    return FindHeader(response.headers, CachedHttpService::cacheHeader) == CachedHttpService::hit;
}

}  // namespace Vantor::CommonSdk
