#include <gmock/gmock.h>

#include <fstream>
#include <sstream>

#include "engine/types/Type.h"

using brawl::engine::Type;

static bool HasScriptMember(const Type& type, const std::string& name) {
    for (const auto& field : type.fields)
        if (field.script && field.name == name) return true;
    for (const auto& method : type.methods)
        if (method.script && (method.name == name || method.name == "get_" + name)) return true;
    return std::any_of(type.bases.begin(), type.bases.end(),
                       [&](auto& base) { return HasScriptMember(base.type(), name); });
}

// Scripts rely on the names in script_members.txt. Each line contains a class and its members. A "?" marks a class or
// member that doesn't exist yet. Remove the mark when you add the class or member.
TEST(ScriptMembersTest, AllExpectedMembersExist) {
    std::ifstream list(TEST_DATA_DIR "/script_members.txt");
    std::string missing, wronglyMarked;
    size_t found = 0;
    auto check = [&](const std::string& name, bool exists, bool isMarked) {
        if (exists == isMarked) (exists ? wronglyMarked : missing) += "\n" + name;
        found += exists;
    };
    for (std::string line, name, member; std::getline(list, line);) {
        std::istringstream words(line);
        words >> name;
        bool isMarked = name.front() == '?';
        if (isMarked) name.erase(0, 1);
        const Type* type = Type::Find(name);
        if (type && (type->name != name || !type->script)) type = nullptr;
        check(name, type, isMarked);
        while (type && words >> member) {
            isMarked = member.front() == '?';
            if (isMarked) member.erase(0, 1);
            check(name + "." + member, HasScriptMember(*type, member), isMarked);
        }
    }
    EXPECT_EQ(missing, "") << "scripts use these names, so the members must exist and be marked SCRIPT";
    EXPECT_EQ(wronglyMarked, "") << "these members exist now, so their question marks must be removed from the list";
    EXPECT_GT(found, 300);
}

// Buttons in templates find a method by its name and its number of parameters.
TEST(ScriptMembersTest, ButtonsCanPauseTheGame) {
    auto canCall = [](auto& method) { return method.name == "PauseGame" && method.parameters.empty(); };
    EXPECT_TRUE(std::ranges::any_of(Type::Find("PauseManager")->methods, canCall));
}
