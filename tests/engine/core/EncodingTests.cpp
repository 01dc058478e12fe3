#include "engine/core/Encoding.h"

#include <gtest/gtest.h>

namespace Engine {

TEST(Encoding, UrlsAreEscapedAndUnescaped) {
    EXPECT_EQ(EscapeUrl("a b&ü%~"), "a%20b%26%C3%BC%25~");
    EXPECT_EQ(UnescapeUrl("a%20b%26%c3%BC%25~"), "a b&ü%~");
    EXPECT_EQ(UnescapeUrl("100%, %2"), "100%, %2");
}

TEST(Encoding, EncodedBytesCanBeDecoded) {
    std::string large;
    for (int i = 0; i < 100000; ++i) large += static_cast<char>(static_cast<unsigned>(i) * i >> 5);
    const std::string key(32, 'k'), vector(16, 'v');
    for (const std::string& bytes :
         {std::string(), std::string("a"), std::string("ab"), std::string("abc\0", 4), large}) {
        EXPECT_EQ(FromBase64(ToBase64(bytes)), bytes);
        EXPECT_EQ(Gunzip(Gzip(bytes)), bytes);
        EXPECT_EQ(DecryptAes(EncryptAes(bytes, key, vector), key, vector), bytes);
        EXPECT_EQ(DecryptAes(EncryptAes(bytes, key), key), bytes);
    }
    EXPECT_EQ(ToBase64("light"), "bGlnaHQ=");
}

TEST(Encoding, DamagedDataIsRejected) {
    const std::string key(32, 'k'), vector(16, 'v');
    EXPECT_THROW(FromBase64("bGlnaHQ"), std::runtime_error);
    EXPECT_THROW(FromBase64("bGl?"), std::runtime_error);
    EXPECT_THROW(Gunzip("light"), std::runtime_error);
    EXPECT_THROW(Gunzip(Gzip("light").substr(0, 12)), std::runtime_error);
    EXPECT_THROW(Gunzip(Gzip(std::string(1000, 'a')), 999), std::runtime_error);
    EXPECT_THROW(DecryptAes(EncryptAes("light", key, vector), std::string(32, 'x'), vector), std::runtime_error);
    EXPECT_THROW(DecryptAes("light", "short"), std::runtime_error);
}

TEST(Encoding, TextLengthIsCountedInUtf16Units) {
    EXPECT_EQ(CountUtf16Units("aé€😀"), 5);
    EXPECT_EQ(CutUtf16Units("aé€😀", 4), "aé€");
    EXPECT_EQ(CutUtf16Units("aé€😀", 9), "aé€😀");
}

}  // namespace Engine
