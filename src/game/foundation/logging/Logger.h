#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/core/Log.h"

namespace Corvex {

struct LogInfo;

// Where entries go: analytics, crash reports, a file.
class ILogger {
public:
    virtual ~ILogger() = default;
    virtual void Log(const LogInfo& logInfo) = 0;   // on the main thread
};

// The game's problems, each with a code. A problem is written to the engine's log as one coded line, and from there
// comes back with everything else that is logged, on any thread: each line is classified, known noise dropped, and the
// rest given to the sinks, as well as the last hundred lines to a sink that is added late.
//
// A sink may log. It gets no entry while it handles one, and no error of a sink leaves a log call.
class Logger {
public:
    enum class LogCode : int;

    static void Log(LogCode identifier, const std::string& message, const std::string& details = {});

    // What other threads log is passed to this one, and what is logged before it is known counts as theirs.
    static void Start();
    static bool IsMainThread();

    static void AddLogger(std::shared_ptr<ILogger> logger);

    static bool GetIgnoreWarnings();
    static void SetIgnoreWarnings(bool ignore);

    static std::optional<Engine::LogType> GetLogType(LogCode code);   // where it is none, a problem is an error

private:
    static void Install();   // on first use
    static void EngineLog(const std::string& message, const std::string& stack, Engine::LogType type);
};

enum class Logger::LogCode : int {
    None, SystemLowMemoryWarning, SystemOutOfMemoryError, WorldsNotValid, AssetBundleDownloadFail,
    OfferConfigNotValid, OfferProductNotFound, ConsumableTypeUnknown, TimeSettingDiscrepancy, GameViewLoadingError,
    AssetMissing, WrongCollectableIndex, AudioNotAssigned, AdIdNotFetchable, FirebaseDependenciesMissing,
    GiftProductNull, SettingCannotBeLoaded, IAPInitialisationFailed, IAPPurchaseEventNotReturning, BillingDisabled,
    LevelMapInitialisationError, LeaderBoardNoOwnEntryError, WWWLoadSpriteError, FbApiError,
    FbCouldNotLoadProfilePicture, FBConnectionError, FBInvalidOrExpiredError, FBAppRequestReceivedError,
    FbNotLoggedInAtLoginSuccess, LambdaHandledError, LambdaUnhandledError, LambdaException = 32, LambdaTimeOutError,
    DynamoDBValidationError, LambdaServerError, LambdaOutOfSyncError, LambdaUpdateVersionError,
    AWSSimpleNotificationFailedToRegister, HttpError, InvalidSpinRewardProduct, CommandQueueDeltaTimeNegative,
    NegativeDeltaTime, DurationZeroOrLessError, ConfigurationLoadError, IOSCrashReport,
    InvalidBoardConfiguration_OverlappingTiles, GameModelNoMoveAfterShuffle, PopupManagerDisabled,
    TileSetEventNoLevelFoundForWinChance, NoSolvableLevelConfig, UiProductNotFoundInStore, BackupException,
    BackupLoaded, GlyphWarning, ClientOutOfSyncError, SolvableConfigNotFound, FallbackGameModelNotFound,
    FacebookWarning, FirebaseMysteryError, GLSLLinkFail, EnginePauseSessionError, GooglePlayGamesError,
    EngineScreenPositionOutOfFrustrum, EngineRoutineError, EngineCameraError, EngineSerializationError,
    EngineSoundInstanceError, AvroSerializationException, ReceiptParseFail, UserDataSelfRepair, WrongTicketIndex,
    UserDataSyncFail, PendingPurchaseError, RemoteConfigFetchError, AvroAnalyticsSendingError,
    AdMobAdapterInitializationError, InvalidDataCreatedAt, NotNullGiftBox, SystemLanguageNotSupported,
    ServerBundleComparison, RequestParseError, EncryptedJsonException, CurlError, ResourceManagerUpdateReentered,
    InterstitialSmartAd, RewardedSmartAd, FBInitializationException, FTUEFormattingError, FTUEError,
    NewCityFirstLevelLockedError
};

}  // namespace Corvex
