#include <gmock/gmock.h>

#include <fstream>
#include <sstream>

#include "engine/types/Type.h"

using brawl::engine::Type;

/// Whether scripts find the member on an object of the class, or on the class.
static bool Has(const Type& type, const std::string& name) {
    for (const auto& field : type.fields)
        if (field.script && field.name == name) return true;
    for (const auto& method : type.methods)
        if (method.script && (method.name == name || method.name == "get_" + name)) return true;
    return std::any_of(type.bases.begin(), type.bases.end(), [&](auto& base) { return Has(base.type(), name); });
}

// Scripts of many versions rely on these names: one class to a line, then its members. Classes that don't exist yet and
// members behind a "?" are still to come.
TEST(ScriptMembersTest, AreThoseThatScriptsRelyOn) {
    std::ifstream list(TEST_DATA_DIR "/script_members.txt");
    std::string missing;
    size_t found = 0;
    for (std::string line, name, member; std::getline(list, line);) {
        std::istringstream words(line);
        words >> name;
        const Type* type = Type::Find(name);
        if (!type || type->name != name) continue;
        if (!type->script) missing += "\n" + name;
        while (words >> member) {
            if (Has(*type, member))
                ++found;
            else if (member.front() != '?')
                missing += "\n" + name + "." + member;
        }
    }
    EXPECT_EQ(missing, "");
    EXPECT_GT(found, 300);
}
