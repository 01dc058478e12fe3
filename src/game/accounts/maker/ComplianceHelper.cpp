#include "game/accounts/maker/ComplianceHelper.h"

#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "sdk/auth/AuthService.h"
#include "sdk/common/logging/Logger.h"
#include "sdk/compliance/ComplianceService.h"

namespace Corvex {
namespace {

using namespace Vantor::ComplianceSdk;
using Vantor::AuthSdk::AuthService;
using Vantor::AuthSdk::PlayerInfoPointer;
using Vantor::CommonSdk::LoggerManager;

const Vantor::CommonSdk::Logger& log = LoggerManager::GetLogger("Corvex.ComplianceHelper");

// Stores the player's choice on the device and sends it to the server. If sending fails, the next Refresh() tries again.
void Set(ComplianceOption option, ComplianceStatus status) {
    ComplianceService::GetService().SetComplianceStatus(option, status).Catch([](std::exception_ptr error) {
        log.Error(error, "SetComplianceStatus failed", "SetComplianceStatus");
    });
}

// Called after a login. Syncs the player's choices about their data with the server.
void Refresh(const PlayerInfoPointer& player) {
    ComplianceService& compliance = ComplianceService::GetService();
    compliance.SetIdentifier(IdentifierType::PlayerId, player ? player->playerId : "");
    compliance.RefreshComplianceStatus().Catch([](std::exception_ptr error) {
        log.Error(error, "RefreshComplianceStatus failed", "OnAuthenticated");
    });
}

// If the player has refused data sharing on another device, the refusal also applies here. Only a refusal is adopted: if
// GetMayShareData() is true, the player may have agreed, or may never have been asked.
void AdoptRefusal() {
    const bool hasRefused = !GetPlayer().GetProgress().GetMayShareData();
    if (hasRefused && !ComplianceHelper::HasRefusedDataSharing()) ComplianceHelper::SetComplianceStatus(/*doNotSell=*/true);
}

}  // namespace

bool ComplianceHelper::isInitialized = false;

// Starts the service that stores what the player allows the game to do with their data. Keeps these choices up to date after each
// login, and when progress from another device arrives.
void ComplianceHelper::Initialize() {
    ComplianceService::GetService();   // the first call creates the service
    AuthService::GetService().onAuthenticated.Add(Refresh);
    GetPlayer().GetCloudSync().syncSuccess.Add(AdoptRefusal);
    isInitialized = true;
}

void ComplianceHelper::SetComplianceStatus(bool doNotSell) {
    Set(ComplianceOption::DataSharing, doNotSell ? ComplianceStatus::OptOut : ComplianceStatus::OptIn);
}
void ComplianceHelper::SetPrivacyPolicy() { Set(ComplianceOption::PrivacyPolicy, ComplianceStatus::OptIn); }

bool ComplianceHelper::IsDataSharingEnabled() {
    return isInitialized && ComplianceService::GetService().GetState().IsPermitted(ComplianceOption::DataSharing);
}

bool ComplianceHelper::HasRefusedDataSharing() {
    const ComplianceState& state = ComplianceService::GetService().GetState();
    return state.choices.contains(ComplianceOption::DataSharing) && !state.IsPermitted(ComplianceOption::DataSharing);
}

}  // namespace Corvex
