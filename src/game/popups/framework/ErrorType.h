#pragma once

namespace Corvex::Zuzivaz {

// Why something can't be done; the message popup has words for most of them.
enum class ErrorType {
    None,
    Silent,   // needs no words
    NoInternetConnection,
    NoAdAvailable,
    FacebookAccountError,
    FacebookConflictGooglePlayAccountError,
    GooglePlayAccountError,
    GooglePlayConflictFacebookAccountError,
    InsufficientFunds,
    UnkownProductMeta,
    Unknown,
    FBAccountNeeded,
    InsufficientTokens,
    CameraPermissionMissing,
    WriteExternalStoragePermissionMissing,
    NativePUUsed,   // the platform's own popup was shown instead
    TileSetsUpdate,
};

}  // namespace Corvex::Zuzivaz
