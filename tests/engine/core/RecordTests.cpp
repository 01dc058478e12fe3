#include "engine/core/Record.h"

#include <gtest/gtest.h>

#include <optional>
#include <vector>

#include "engine/core/Enum.h"

namespace Engine {
namespace {

enum class Light { None_, Dim = 4, Bright = 1000, Blinding = 100000, Odd = -1, Far = 1 << 20 };
std::map<std::string_view, Light> GetAliases(Light) { return {{"Dusk", Light::Dim}}; }

struct Lamp {
    int height = 3;
    std::optional<std::string> name;
    std::vector<Light> lights;
    std::string default_;
};

struct Lantern : Lamp {
    float oil = 0.5f;
    int private_ = 0;

    FIELDS_AFTER(Lamp, oil, private_)
};

struct Window {
    int panes = 0;
    int cleaned = 0;

    FIELDS(panes)
};

struct Street {
    Lamp a, b, c, d, e, f, g, h, i;
};

template <class T>
std::string ListFields(const T& record) {
    std::string names;
    ForEachField(record, [&](std::string_view name, auto& field) { names += std::string(name) + ' '; });
    return names;
}

}  // namespace

TEST(Record, FieldsAreListedInOrder) {
    EXPECT_EQ(ListFields(Lamp()), "height name lights default ");
    EXPECT_EQ(ListFields(Lantern()), "height name lights default oil private ");
    EXPECT_EQ(ListFields(Window()), "panes ");
    EXPECT_EQ(ListFields(Street()), "a b c d e f g h i ");

    Lamp lamp;
    ForEachField(lamp, [](std::string_view name, auto& field) {
        if constexpr (std::is_same_v<decltype(field), int&>) field = 8;
    });
    EXPECT_EQ(lamp.height, 8);
}

TEST(Enum, ValuesAreConvertedToNamesAndBack) {
    const std::pair<Light, const char*> cases[] = {
        {Light::None_, "None"}, {Light::Dim, "Dim"}, {Light::Bright, "Bright"},
        {Light::Blinding, "Blinding"}, {Light::Odd, "Odd"}, {Light::Far, "Far"},
    };
    for (auto& [value, name] : cases) {
        EXPECT_EQ(ToName(value), name);
        EXPECT_EQ(FromName<Light>(name), value);
    }
    EXPECT_EQ(GetEnumNames<Light>().size(), 6u);
    EXPECT_EQ(ToName(Light(7)), "7");
    EXPECT_EQ(FromName<Light>("dim"), std::nullopt);
    EXPECT_EQ(FromName<Light>("Dusk"), Light::Dim);
}

}  // namespace Engine
