#pragma once

#include <filesystem>
#include <memory>
#include <string>

namespace Corvex {

// The phone's popup in which the player chooses an app to share something.
class IShareSheet {
public:
    struct Message {
        std::string title;               // the popup's title
        std::string subject, text;
        std::filesystem::path picture;   // a PNG file, or empty
    };

    virtual ~IShareSheet() = default;
    virtual void Share(const Message& message) = 0;   // throws if the message can't be shared

    static inline std::shared_ptr<IShareSheet> instance;
};

}  // namespace Corvex
