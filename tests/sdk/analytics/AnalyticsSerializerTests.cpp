#include "sdk/analytics/AnalyticsSerializer.h"

#include <gtest/gtest.h>

#include "sdk/analytics/Collected.h"

namespace Vantor::AnalyticsSdk {
namespace {

using namespace vn::analytics::event;

// Decodes the bytes with nothing but the schema, and encodes the result again.
std::string Reencode(const std::string& schemaText, const std::string& bytes) {
    const AvroValue value(schemaText, bytes);
    std::string again(bytes.size() + 16, '\0');
    avro_writer_t writer = avro_writer_memory(again.data(), static_cast<std::int64_t>(again.size()));
    if (!value.error.empty() || avro_value_write(writer, const_cast<avro_value_t*>(&value.value))) {
        again = value.error + avro_strerror();
    } else {
        again.resize(static_cast<std::size_t>(avro_writer_tell(writer)));
    }
    avro_writer_free(writer);
    return again;
}

// Fills all fields of a record, each with a different value.
struct Filler {
    int count = 0;

    template <class T>
    void Fill(T& value) {
        if constexpr (std::same_as<T, std::monostate>) {
        } else if constexpr (std::same_as<T, bool>) {
            value = true;
        } else if constexpr (std::is_enum_v<T>) {
            value = static_cast<T>(Engine::GetEnumNames<T>().size() - 1);
        } else if constexpr (std::is_arithmetic_v<T>) {
            value = static_cast<T>(++count % 2 ? count * 1000 : -count);
        } else if constexpr (std::same_as<T, std::string>) {
            value = "text " + std::to_string(++count);
        } else if constexpr (std::same_as<T, AvroBytes>) {
            value.bytes = {0, static_cast<char>(++count)};
        } else if constexpr (isFixed<T>) {
            value.bytes.fill(static_cast<std::uint8_t>(++count));
        } else if constexpr (Engine::isOptional<T>) {
            Fill(value.emplace());
        } else if constexpr (Engine::isList<T>) {
            value.resize(2);
            for (auto& item : value) Fill(item);
        } else if constexpr (requires { value.first; }) {
            value.first = "key " + std::to_string(++count);
            Fill(value.second);
        } else {
            Engine::ForEachField(value, [this](std::string_view, auto& field) { this->Fill(field); });
        }
    }
};

TEST(AnalyticsSerializerTests, EveryRecordCanBeDecodedWithItsSchema) {
    const auto check = []<class T>(const T& record) {
        const std::string bytes = Serialize(record);
        EXPECT_EQ(Reencode(AvroSchema::Get<T>(), bytes), bytes) << T::schemaId << ' ' << AvroSchema::Get<T>();
        EXPECT_TRUE(SerializeToJson(record).starts_with("{")) << T::schemaId;
    };
    ForEachEvent([&]<class T>(T record) {
        check(record);
        Filler().Fill(record);
        check(record);
    });
}

TEST(AnalyticsSerializerTests, EncodedBytesMatchTheServersFormat) {
    const ResourceBalance gems{.resource = {.resourceId = "gem"}, .balance = 5};
    EXPECT_EQ(Serialize(gems), std::string("\x06gem\0\0\0\x0A", 8));

    const std::string subject = GetSubject<AppInit>();
    const MessageBox box{.messages = {{AppInit::schemaId, {"\1\2\3"}, {}, subject}}, .maskIpAddress = false};
    EXPECT_EQ(Serialize(box), "\x02\xFA\x12\x06\1\2\3" + std::string("\0\x02\x38", 3) + subject + std::string("\0\0\x02\0", 4));
    EXPECT_EQ(Serialize(MessageBox()), std::string(3, '\0'));

    EXPECT_EQ(GetSubject<MessageBox>(), "AnalyticsEventContainer.MessageBox-value");
    EXPECT_EQ(ToReadable(gems).dump(),
              R"({"resource":{"resourceId":"gem","resourceClass":"HardCurrency","usage":"Immediate","resourceMetadata":null},)"
              R"("balance":5})");
}

TEST(AnalyticsSerializerTests, TokensAndReceiptsAreMaskedInLogs) {
    AppForegroundedAndInit start{.pushNotificationToken = "secret"};
    Transaction purchase{.googleReceipt = GoogleReceipt{"secret", "secret"}, .productId = "gold"};
    EXPECT_EQ(SerializeToJson(start).find("secret"), std::string::npos);
    EXPECT_EQ(SerializeToJson(purchase).find("secret"), std::string::npos);
    EXPECT_NE(SerializeToJson(purchase).find("gold"), std::string::npos);
}

}  // namespace
}  // namespace Vantor::AnalyticsSdk
