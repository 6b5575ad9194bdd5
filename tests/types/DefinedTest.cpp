#include <gmock/gmock.h>

#include <cstring>

#include "engine/types/Type.h"

using namespace brawl::engine;

// The type table lets a class be declared before its source is written. In the finished program nothing may be missing.
TEST(Program, DefinesAllMethodsThatItsHeadersDeclare) {
    std::vector<std::string> missing;
    for (const Type* type : Type::All()) {
        for (const Method& method : type->methods) {
            uintptr_t code;
            std::memcpy(&code, method.member, sizeof code);
            if (!code) missing.push_back(std::string(type->name) + "." + std::string(method.name));
        }
    }
    EXPECT_THAT(missing, testing::IsEmpty());
}
