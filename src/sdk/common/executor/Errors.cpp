#include "sdk/common/executor/Errors.h"

namespace Vantor::CommonSdk {

// Returns the text of an error, for logs.
std::string GetMessage(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& known) {
        return known.what();
    } catch (...) {
        return "unknown error";
    }
}

}  // namespace Vantor::CommonSdk
