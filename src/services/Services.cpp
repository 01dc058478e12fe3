#include "services/Services.h"

#include "services/CrashReports.h"

namespace Services {

void Install() { Corvex::ICrashReporter::instance = std::make_shared<CrashReports>(); }

}  // namespace Services
