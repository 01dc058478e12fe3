// System and library headers that most files use. Source files still have to include all headers that they need.
#pragma once
#include <algorithm>
#include <any>
#include <array>
#include <atomic>
#include <bit>
#include <charconv>
#include <chrono>
#include <cmath>
#include <concepts>
#include <coroutine>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <deque>
#include <exception>
#include <filesystem>
#include <fstream>
#include <functional>
#include <initializer_list>
#include <iterator>
#include <limits>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <numbers>
#include <numeric>
#include <optional>
#include <random>
#include <ranges>
#include <set>
#include <source_location>
#include <span>
#include <sstream>
#include <stdexcept>
#include <string>
#include <string_view>
#include <thread>
#include <tuple>
#include <type_traits>
#include <typeindex>
#include <typeinfo>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <variant>
#include <vector>

#include <fmt/format.h>
#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>
#include <nlohmann/json.hpp>

// Instantiates templates that nearly every file uses, so that they are only compiled once.
inline void UseCommonTemplates() {
    std::optional<bool> flag(true);
    std::optional<int> small(1);
    std::optional<std::int64_t> large(1);
    std::optional<float> half(0.5f);
    std::optional<double> number(0.5);
    std::optional<std::string> text("");
    std::vector<int> numbers{1};
    std::vector<std::string> texts{*text};
    std::map<std::string, std::string> named;
    std::multimap<std::int64_t, std::string_view> names;
    std::unordered_map<const void*, void*> pointers;
    std::function<void()> call = [] {};
    std::function<bool()> test = [] { return true; };
    nlohmann::ordered_json json = 1;
    glm::mat3 linear(1);
    glm::mat4 matrix(linear);

    json = std::int64_t(*large);
    json["a"] = std::string_view(*text).substr(0);
    json = *number;
    json = *flag;
    json = texts;
    numbers.push_back(*small);
    texts.push_back(texts[0]);
    named.insert_or_assign("a", "b");
    named["a"] = json.dump();
    names.emplace(1, "a");
    pointers.emplace(&json, nullptr);
    matrix = matrix * glm::mat4(glm::quat(1, 0, 0, 0));
}
