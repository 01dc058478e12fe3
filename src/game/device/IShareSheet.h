#pragma once

#include <filesystem>
#include <memory>
#include <string>

namespace Corvex {

// The sheet on which the player chooses by which app he sends something to others.
class IShareSheet {
public:
    struct Message {
        std::string title;               // of the sheet
        std::string subject, text;
        std::filesystem::path picture;   // a PNG, if there is one
    };

    virtual ~IShareSheet() = default;
    virtual void Share(const Message& message) = 0;   // an error if that can't be done

    static inline std::shared_ptr<IShareSheet> instance;
};

}  // namespace Corvex
