#pragma once

namespace Corvex {

enum class ProgressSaveMethod { KeyValueStore, EncryptedJsonFile };

}  // namespace Corvex
