/*
 * Hands calls of method templates over to Lua functions that patches have set. TrySetReplacement
 * fills a shared map, and the constructor of TemplateReplacement looks up its class and slot
 * there. If there is a function, the arguments are collected in one Lua list, Invoke passes that
 * list, and output parameters and the result are read afterwards. Arguments must therefore be
 * added in their order before Invoke. Without a match `call` stays null, and the functions that
 * add arguments, invoke or read must not be used, because they dereference it.
 */
#include "game/framework/util/TemplateReplacement.h"

#include <map>
#include <optional>
#include <set>
#include <thread>

#include "engine/script/PatchAccess.h"

namespace brawl::HotPatch {

using engine::LuaFunction;
using engine::LuaTable;
using engine::LuaValue;
namespace stack = engine::stack;

using Slot = std::pair<std::string, std::string>;

namespace {

/// All method templates that can be replaced, with their classes and slots.
const std::set<Slot> kReplaceableTemplates{{"CSCallback", "__Hotfix_CallIfDefined"},
                                           {"Controller", "__Hotfix_PutMemoryBucketForLua"},
                                           {"Controller", "__Hotfix_RemoveMemoryBucketForLua"},
                                           {"GameRuntime.GameComponentManager", "__Hotfix_GetComponent_0"},
                                           {"GameRuntime.LuaComponent", "__Hotfix_GetLuaTable"},
                                           {"Helper", "__Hotfix_CreateHelper_0"},
                                           {"MemoryBucket", "__Hotfix_Copy"},
                                           {"MemoryBucket", "__Hotfix_OnValueChanged"},
                                           {"MemoryBucket", "__Hotfix_OnValueRemoved"},
                                           {"MemoryBucket", "__Hotfix_Put"},
                                           {"MemoryBucket", "__Hotfix_Take"},
                                           {"ObjectExtensions", "__Hotfix_FetchComponent"},
                                           {"ReferencePool", "__Hotfix_Acquire"},
                                           {"TestTemplate", "__Hotfix_Test"},
                                           {"TestTemplate", "__Hotfix_TestResult"},
                                           {"VentrelExtension", "__Hotfix_GetOrAddComponent_0"}};

std::map<Slot, LuaFunction> replacements;
// Set during static initialization, so that must happen on the thread that later runs scripts.
const std::thread::id kMainThread = std::this_thread::get_id();

}  // namespace

// Lets the constructor skip the map lookup while no replacement is set.
bool TemplateReplacement::hasReplacements = false;

struct TemplateReplacement::Call {
    LuaFunction function;
    LuaTable list;
    LuaValue result;
    engine::TemporaryScriptAccess temporaryAccess;
    int count = 0;
    // Keeps the Lua environment open until the result was read, because the function may remove the patch.
    std::optional<engine::LuaCall> preparedCall;

    lua_State* get_state() const { return function.get_machine()->runningThread; }
    // Stores the value on top of the Lua stack in the list.
    void StoreInList(int index) const {
        // The stack goes from "value" to "value, list". `lua_insert` turns this into "list,
        // value", and `lua_rawseti` pops the value, so the list itself stays on the stack.
        list.Push(get_state());
        lua_insert(get_state(), -2);
        lua_rawseti(get_state(), -2, index);
    }
    void ConvertValue(const LuaValue& value, const engine::Type& type, void* to) const {
        stack::StackGuard keep(get_state());
        value.Push(keep.state);
        // Callers use a std::shared_ptr without checking it for null.
        if ((type.getShared && !value) || !stack::ReadValueOfType(keep.state, -1, type, to))
            throw std::invalid_argument("the patch must return a value of the type " + std::string(type.name));
    }
};

void TemplateReplacement::CreateCallIfReplaced(const char* typeName, const char* methodSlot) {
    if (std::this_thread::get_id() != kMainThread) return;  // scripts can only run on the main thread
    auto found = replacements.find({typeName, methodSlot});
    // An empty function counts as not replaced, so the template's own code runs.
    if (found == replacements.end() || !found->second) return;
    call = std::make_shared<Call>();
    // The call holds its own function, so it doesn't depend on the map entry, which may be changed
    // or removed while the replacement runs.
    call->function = found->second;
    call->preparedCall.emplace(call->function);
    lua_newtable(call->get_state());
    call->list = LuaTable(LuaValue::Pop(call->get_state()));
}

void TemplateReplacement::AddObjectArgument(const engine::Type& type, void* self) {
    stack::StackGuard keep(call->get_state());
    call->temporaryAccess.Push(keep.state, type, self);
    // Incremented first, because the list begins at 1: `Run(this, key, value)` stores the object
    // at 1, `key` at 2 and `value` at 3.
    call->StoreInList(++call->count);
}

void TemplateReplacement::AddArgument(const engine::Type& type, const void* value) {
    stack::StackGuard keep(call->get_state());
    stack::PushValueOfType(keep.state, type, value);
    call->StoreInList(++call->count);
}

void TemplateReplacement::Invoke() { call->result = call->preparedCall->operator()<LuaValue>(call->list); }

void TemplateReplacement::ReadArgument(int position, const engine::Type& type, void* to) {
    // Index 1 holds the object, so parameter 1 is read from index 2. If the entry is missing, `to`
    // keeps the default that OutParam gave it.
    if (LuaValue value = call->list.Get(position + 1)) call->ConvertValue(value, type, to);
}

// Lets a method with an Optional result return an unset one, instead of trying to convert a
// missing value.
bool TemplateReplacement::HasResult() const { return bool(call->result); }

void TemplateReplacement::ReadResult(const engine::Type& type, void* to) { call->ConvertValue(call->result, type, to); }

bool TemplateReplacement::TrySetReplacement(const std::string& typeName, const std::string& methodSlot,
                                            const LuaFunction& function) {
    if (!kReplaceableTemplates.contains({typeName, methodSlot})) return false;
    replacements[{typeName, methodSlot}] = function;
    return hasReplacements = true;
}

void TemplateReplacement::ReleaseAll() {
    replacements.clear();
    hasReplacements = false;
}

}  // namespace brawl::HotPatch
