#pragma once

namespace Corvex::Zuzivaz {

// The reason why an action failed. PopupMessage has a text for most of these values.
enum class ErrorType {
    None,
    Silent,   // no message is shown
    NoInternetConnection,
    NoAdAvailable,
    FacebookAccountError,
    FacebookConflictGooglePlayAccountError,
    GooglePlayAccountError,
    GooglePlayConflictFacebookAccountError,
    InsufficientFunds,
    UnknownProductMeta,
    Unknown,
    FBAccountNeeded,
    InsufficientTokens,
    CameraPermissionMissing,
    WriteExternalStoragePermissionMissing,
    NativePUUsed,   // the platform showed its own popup instead of ours
    TileSetsUpdate,
};

}  // namespace Corvex::Zuzivaz
