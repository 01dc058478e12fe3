#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/core/Log.h"

namespace Corvex {

struct LogInfo;

// Receives log entries, for example to write them to a file or to send them to a crash reporter.
class ILogger {
public:
    virtual ~ILogger() = default;
    virtual void Log(const LogInfo& logInfo) = 0;   // called on the main thread
};

// Logs problems of the game, each with a code. Log() writes them to the engine's log. This class also listens to that
// log, so it receives everything that the game, the engine or an SDK logs on any thread. It classifies each line, drops
// known noise, and passes the rest to all ILoggers. An ILogger that is added later first receives the last 100 lines.
//
// An ILogger may log, too. It doesn't receive any entries while it is handling an entry. If it throws, its error is logged.
class Logger {
public:
    enum class LogCode : int;

    static void Log(LogCode identifier, const std::string& message, const std::string& details = {});

    // Makes the current thread the main thread. Entries from other threads, and all entries before Start(), are queued until
    // the main thread can pass them to the ILoggers. If there is no MainThreadDispatcher yet, they are lost.
    static void Start();
    static bool IsMainThread();

    static void AddLogger(std::shared_ptr<ILogger> logger);

    static bool GetIgnoreWarnings();
    static void SetIgnoreWarnings(bool ignore);

    static std::optional<Engine::LogType> GetLogType(LogCode code);   // null if the code has no fixed type; Log() then uses Error

private:
    static void ListenToEngineLog();   // called when Logger is used for the first time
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
