#pragma once

#include <filesystem>

#include "sdk/common/http/IHttpService.h"

namespace Vantor::CommonSdk {

// Keeps each request in a file while it is under way. Those that the end of the program cut off are sent again, in their
// order, when the next service is made; nobody hears of their answers.
class PersistentHttpService : public IHttpService {
public:
    PersistentHttpService(std::shared_ptr<IHttpService> service, std::filesystem::path queueDir);

    IFuture<HttpResponse<>> Request(const HttpRequest<>& request) override;

private:
    void SendLeftovers();
    IFuture<HttpResponse<>> Send(const HttpRequest<>& request, const std::filesystem::path& file);

    const std::shared_ptr<IHttpService> service;
    std::filesystem::path queueDir;   // empty if it couldn't be made: then requests just pass
    std::int64_t lastTicks = 0;
};

}  // namespace Vantor::CommonSdk
