/*
 * Checks that large JSON files are read in reasonable time and that errors become sentences a
 * person can act on. For the errors, each case runs a function that must throw, and
 * DescribeJsonError turns the caught exception into the expected text. The cases cover wrong
 * access to a parsed value, mistakes in the syntax, and an error that has nothing to do with JSON.
 */
#include "engine/store/Json.h"

#include <gtest/gtest.h>

#include <functional>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <string>

namespace brawl::engine {

/// Reading takes one or two seconds. If the time grew with the square of the size, the test would exceed its time
/// limit.
TEST(JsonTest, ReadsAMillionObjectsInLinearTime) {
    // Each entry ends with a comma, so a final entry without one must follow. The keys all differ,
    // which gives 1000000 + 1 members.
    std::string accounts = "{";
    for (int i = 0; i < 1'000'000; ++i) accounts += '"' + std::to_string(i) + "\": {}, ";
    EXPECT_EQ(ReadJson(accounts + "\"last\": {}}").size(), 1'000'001);
}

TEST(JsonTest, DescribesErrorsOfTheLibraryInPlainWords) {
    const nlohmann::json json = ReadJson(R"({"name": "Ada", "sizes": [1, 2]})");
    // Columns count characters, not bytes: in the case with "ä" and "ö", the comma before the line
    // break is character 9, but byte 11. A position tells where the reader noticed the mistake:
    // for the missing comma before "b", that is column 11, the end of that key.
    struct {
        std::function<void()> read;
        std::string expected;
    } cases[] = {
        {[&] { json.at("type"); }, "\"type\" is missing"},
        {[&] { json.at("name").get<int>(); }, "expected a number, not a text"},
        {[&] { json.at("sizes").get<std::string>(); }, "expected a text, not a list in brackets"},
        {[&] { json.at("name").value("first", ""); }, "expected an object in braces, not a text"},
        {[&] { json.at("name").at("first"); }, "expected an object or a list, not a text"},
        {[&] { json.at("sizes").at(2); }, "the list has too few values"},
        {[&] { ReadJson("{\"a\": 1 \"b\": 2}"); }, "parse error at line 1, column 11: is a comma missing before this?"},
        {[&] { ReadJson("{\"ä\": \"ö,\n\"c\": 1}"); },
         "parse error at line 1, column 9: is a quotation mark missing before this?"},
        {[&] { ReadJson("{\"a\": \"b, \"c\": 1}"); },
         "parse error at line 1, column 12: unexpected character; check it and the quotation marks before it"},
        {[&] { ReadJson("{\"a\": “b”}"); },
         "parse error at line 1, column 7: unexpected character; check it and the quotation marks before it"},
        {[&] { ReadJson("{\"a\": 1; \"b\": 2}"); },
         "parse error at line 1, column 8: unexpected character; check it and the quotation marks before it"},
        {[&] { ReadJson("{\"a\": True}"); },
         "parse error at line 1, column 7: expected a text in quotation marks (\"), a number, true or false"},
        {[&] { ReadJson("{\"a\": 0,5}"); },
         "parse error at line 1, column 9: write 0.5 instead of 0,5, and a list of numbers as [1, 2]"},
        {[&] { ReadJson("{\"a\": , \"b\": 1}"); },
         "parse error at line 1, column 7: is a value missing or a comma too many before this?"},
        {[&] { ReadJson("[\"a\tb\"]"); },
         "parse error at line 1, column 4: invalid string: control character U+0009 (HT) must be escaped to "
         "\\u0009 or \\t; last read: '\"a<U+0009>'"},
        {[&] { ReadJson("[\"Gr\xfc\xdf\x65\"]"); },
         "parse error at line 1, column 5: this character isn't encoded in UTF-8; save the file as UTF-8"},
        {[] { throw std::runtime_error("can't open the file"); }, "can't open the file"},
    };
    for (const auto& [read, expected] : cases) {
        try {
            read();
            // This records a failure without leaving the test, so the remaining cases still run.
            ADD_FAILURE() << "no error instead of: " << expected;
        } catch (const std::exception& error) {
            EXPECT_EQ(DescribeJsonError(error), expected);
        }
    }
}

}  // namespace brawl::engine
