#pragma once

#include <filesystem>

#include "sdk/common/http/IHttpService.h"

namespace Vantor::CommonSdk {

// Saves each request in a file until the request is done. If the program ends before that, the next start sends the
// saved requests again, in the same order, and ignores the responses.
class PersistentHttpService : public IHttpService {
public:
    PersistentHttpService(std::shared_ptr<IHttpService> service, std::filesystem::path queueDir);

    IFuture<HttpResponse<>> Request(const HttpRequest<>& request) override;

private:
    void SendLeftovers();
    IFuture<HttpResponse<>> Send(const HttpRequest<>& request, const std::filesystem::path& file);

    const std::shared_ptr<IHttpService> service;
    std::filesystem::path queueDir;   // empty if the folder couldn't be created, so that requests aren't saved
    std::int64_t lastTicks = 0;
};

}  // namespace Vantor::CommonSdk
