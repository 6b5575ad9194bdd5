#include "engine/store/Json.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>
#include <string>

namespace brawl::engine {

/// That takes a second or two. Who goes through all again for each object is stopped by the tests' own limit.
TEST(Json, IsReadOnceHoweverManyObjectsItHas) {
    std::string accounts = "{";
    for (int i = 0; i < 1'000'000; ++i) accounts += '"' + std::to_string(i) + "\": {}, ";
    EXPECT_EQ(ReadJson(accounts + "\"last\": {}}").size(), 1'000'001);
}

}  // namespace brawl::engine
