#include "engine/store/Json.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>
#include <string>

namespace brawl::engine {

/// This takes one or two seconds. If the time grew with the square of the size, the test would exceed its time limit.
TEST(JsonTest, ReadsAMillionObjectsInLinearTime) {
    std::string accounts = "{";
    for (int i = 0; i < 1'000'000; ++i) accounts += '"' + std::to_string(i) + "\": {}, ";
    EXPECT_EQ(ReadJson(accounts + "\"last\": {}}").size(), 1'000'001);
}

}  // namespace brawl::engine
