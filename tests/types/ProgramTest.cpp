/*
 * Checks the type table of the whole program: declared methods must have code, and methods with a
 * slot must be replaceable. Both tests walk through all types and their methods, and name the type
 * and method in their failures. The second test installs an empty replacement for each slot and
 * removes it again.
 */
#include <gmock/gmock.h>

#include <cstring>

#include "engine/types/Replacement.h"
#include "game/lobby/messages/MessageTypes.h"

using namespace brawl::engine;

// Type tables tolerate methods that are declared, but never defined. The finished program must define all declared
// methods.
TEST(Program, DefinesAllMethodsThatItsHeadersDeclare) {
    std::vector<std::string> missing;
    for (const Type* type : Type::All()) {
        for (const Method& method : type->methods) {
            uintptr_t code;
            // The bytes are copied because C++ has no cast from a pointer to a member function to
            // an integer.
            std::memcpy(&code, method.member, sizeof code);
            if (!code) missing.push_back(std::string(type->name) + "." + std::string(method.name));
        }
    }
    EXPECT_THAT(missing, testing::IsEmpty());
}

TEST(Program, CanReplaceEveryMethodWithASlot) {
    // The message types must be registered before the loop, so that it visits them too.
    brawl::MessageTypes::RegisterMessageTypes();
    // Patches call the original method with Invoke. Its first parameter is the object.
    const size_t maxParameters = Type::Find("HotPatch.HotfixFieldObject")->FindMethod("Invoke")->parameters.size() - 1;
    int slots = 0;
    for (const Type* type : Type::All()) {
        for (const Method& method : type->methods) {
            if (method.slot.empty()) continue;
            ++slots;
            EXPECT_LE(method.parameters.size(), maxParameters) << type->name << "." << method.slot;
            // If two methods of a type shared a name, the search could return only one of them,
            // and the comparison would fail for the other.
            EXPECT_EQ(type->FindMethodByPatchName(method.slot), &method)
                << type->name << " must have only one method with the name " << method.slot;
            // The address is read before the replacement is set, so that the check below can see
            // it change. Virtual methods are left out, since there is no object here to look them
            // up in.
            const void* before = method.isVirtual ? nullptr : method.GetFunctionAddress(nullptr);
            EXPECT_NO_THROW(Replacements::Set(method, [](void*, void**, void*) {})) << type->name << "." << method.slot;
            if (!method.isVirtual) {
                EXPECT_NE(method.GetFunctionAddress(nullptr), before) << type->name << "." << method.slot;
            }
            // Otherwise the empty replacement would stay active for later tests in the same
            // process.
            Replacements::Set(method, nullptr);
        }
    }
    // Without this check, the test would also pass if no method had a slot.
    EXPECT_GT(slots, 0);
}
