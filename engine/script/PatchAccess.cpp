#include "engine/script/PatchAccess.h"

#include <array>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "engine/scene/Copier.h"
#include "engine/scene/Routine.h"
#include "engine/script/Classes.h"
#include "engine/script/ValueConverter.h"

namespace brawl::engine {
namespace {

/// Exists during one call of a Lua function. Handles to the caller's own values depend on it, so that scripts can't use
/// them after the call.
class CallScope : public Object {};

// Creates the `CallScope` of a call only if the call needs it.
class LazyCallScope {
public:
    const ObjectHandle& get() {
        if (!scope) {
            scope = std::make_unique<CallScope>();
            handle.emplace(ObjectHandle{nullptr, nullptr, true, scope.get()});
        }
        return *handle;
    }

private:
    std::unique_ptr<CallScope> scope;
    std::optional<ObjectHandle> handle;
};

[[noreturn]] void ThrowWrongType(lua_State* state, int index, const ValueConverter& wanted, const std::string& what) {
    if (lua_isnil(state, index))
        throw NullReference(JoinTexts(what, " is nil, but must be ", wanted.DescribeExpectedValue()));
    throw std::invalid_argument(
        JoinTexts(what, " must be ", wanted.DescribeExpectedValue(), ", not ", DescribeLuaValue(state, index)));
}

/// Returns a copy of the text that is never freed.
std::string_view StoreForever(std::string_view text) {
    static auto& kept = *new std::unordered_set<std::string>;
    return *kept.emplace(text).first;
}

/// Converts the Lua value at `index` and assigns it to the C++ value at `to`. Throws an exception if it has the wrong
/// type, or if it is nil and the type has no empty value.
void ReadStrictly(lua_State* state, int index, const ValueConverter& converter, void* to, const std::string& what) {
    bool needsValue =
        converter.conversion <= ValueConverter::Enum || converter.conversion == ValueConverter::StructAsTable;
    if ((needsValue && lua_isnil(state, index)) || !converter.Read(state, index, to))
        ThrowWrongType(state, index, converter, what);
    bool isView = converter.conversion == ValueConverter::Text && converter.type != &TypeOf<std::string>();
    // Copy the text, because Lua may free it while C++ still uses the view.
    if (isView) converter.type->setString(to, StoreForever(converter.type->getString(to)));
}

/// Returns storage for the next result of a patched method that returns a reference. The last 4096 results of each
/// method stay valid, because callers may need several at the same time, as in `a.get_name() < b.get_name()`.
std::shared_ptr<void>& GetNextResultStorage(const Method& method) {
    constexpr size_t kMaxResults = 4096;
    struct Results {
        std::vector<std::shared_ptr<void>> all;
        size_t next = 0;
    };
    // Never freed, because C++ may use the results after the patch was removed.
    static auto& resultsByMethod = *new std::unordered_map<const Method*, Results>;
    Results& results = resultsByMethod[&method];
    if (results.all.size() < kMaxResults) return results.all.emplace_back();
    return results.all[results.next++ % kMaxResults];
}

// Lua functions can't change the variables of their caller. So an argument that is passed by reference becomes a table
// with the field `value`. During the call, the table also contains the address of the C++ variable. If the script
// passes the table on to the original method, that method changes the same variable.
constexpr const char* kReferenceTable = "by reference";
enum ReferenceTableIndex { kVariable = 1, kVariableType };

/// Replaces the value on top of the stack by a table that represents a reference to `variable`.
void WrapInReferenceTable(lua_State* state, const Type& type, void* variable) {
    lua_createtable(state, 2, 1);
    lua_insert(state, -2);
    lua_setfield(state, -2, "value");
    lua_pushlightuserdata(state, variable);
    lua_rawseti(state, -2, kVariable);
    lua_pushlightuserdata(state, const_cast<Type*>(&type));
    lua_rawseti(state, -2, kVariableType);
    luaL_newmetatable(state, kReferenceTable);
    lua_setmetatable(state, -2);
}

/// Returns whether the value is a table that represents a C++ reference. Patches can also create such a table
/// themselves, as in {value = 3}.
bool IsReferenceTable(lua_State* state, int index) {
    stack::StackGuard keep(state);
    if (!lua_istable(state, index)) return false;
    lua_pushvalue(state, index);
    lua_pushliteral(state, "value");
    lua_rawget(state, -2);
    if (!lua_isnil(state, -1)) return true;
    luaL_getmetatable(state, kReferenceTable);
    return lua_getmetatable(state, -3) && lua_rawequal(state, -1, -2);
}

/// Throws an exception if scripts can't copy a field of the struct, for example a std::map. Structs are passed to
/// scripts as tables, so each field must be copied.
void CheckFieldsCanBeCopied(const ValueConverter& record) {
    for (const ValueConverter::FieldConverter& field : record.fields) {
        if (field.converter->conversion == ValueConverter::StructAsHandle && !field.converter->type->assign)
            throw std::invalid_argument(JoinTexts("scripts can't copy ", record.type->name, ".", field.name));
        CheckFieldsCanBeCopied(*field.converter);
    }
}

/// Returns the C++ variable that the table on top of the stack refers to, or null if the script created the table
/// itself.
void* GetReferencedVariable(lua_State* state, const Type& type) {
    lua_rawgeti(state, -1, kVariable);
    lua_rawgeti(state, -2, kVariableType);
    void* variable = lua_touserdata(state, -1) == &type ? lua_touserdata(state, -2) : nullptr;
    lua_pop(state, 2);
    return variable;
}

/// Returns the offset of the base class `base` in an object of `type`, or nothing if `type` isn't derived from `base`.
std::optional<ptrdiff_t> GetBaseOffset(const Type& base, const Type& type) {
    if (&type == &base) return 0;
    for (const Base& direct : type.bases)
        if (auto further = GetBaseOffset(base, direct.type())) return static_cast<ptrdiff_t>(direct.offset) + *further;
    return {};
}

/// Exists during one call of a replacement, and stores the argument of `SetOriginalError`.
struct OriginalError {
    std::exception_ptr exception;
    OriginalError* outer = std::exchange(current, this);
    ~OriginalError() { current = outer; }

    static OriginalError* current;  // null if no replacement is running
};
OriginalError* OriginalError::current = nullptr;

/// The tables that represent C++ references in one call. The destructor removes the addresses from them, because the
/// variables may not exist after the call.
struct ReferenceTables {
    std::vector<LuaTable> all;
    ~ReferenceTables() {
        for (const LuaTable& referenceTable : all)
            if (referenceTable) referenceTable.Set(int{kVariable}, nullptr);
    }
};

class MethodReplacement {
public:
    MethodReplacement(const Type& type, const Method& method, LuaFunction function)
        : type(&type), method(&method), function(std::move(function)), result(&ValueConverter::Of(method.result())) {
        const Type& returned = *result->type;
        if (!method.resultIsReference && result->conversion != ValueConverter::Nothing &&
            !(returned.construct && returned.assign))
            throw std::invalid_argument(JoinTexts("scripts can't return ", WithArticle(returned.name)));
        CheckFieldsCanBeCopied(*result);
        objectOffset = GetBaseOffset(TypeOf<Object>(), type);
        const bool isCoroutine = result->type == &TypeOf<Routine>();
        for (const Parameter& parameter : method.parameters) {
            const ValueConverter& converter = ValueConverter::Of(parameter.type());
            CheckFieldsCanBeCopied(converter);
            const bool canBeCopied = !converter.IsPassedWithoutCopy(parameter);
            // Lists and similar objects aren't copied, so the script can use them only until the call ends.
            bool isPassedAsHandle = converter.conversion == ValueConverter::StructAsHandle ||
                                    converter.conversion == ValueConverter::Pointer ||
                                    converter.conversion == ValueConverter::List ||
                                    converter.conversion == ValueConverter::Listeners;
            // Coroutines get copies, because they still run after the call.
            if (isCoroutine && canBeCopied) isPassedAsHandle = false;
            arguments.push_back(
                {&converter, (parameter.isOut || parameter.isReference) && canBeCopied, isPassedAsHandle});
            hasReferences |= arguments.back().isReference;
        }
    }

    void operator()(void* self, void** values, void* resultMemory) const {
        if (!function) {
            if (!method->isConstructor) Replacements::CallOriginal(*method, self, values, resultMemory);
            return;
        }
        LuaCall call(function);
        lua_State* state = call.get_state();
        LazyCallScope callScope;
        int count = 0;
        if (!method->isStatic) {
            PushSelf(state, self, callScope);
            ++count;
        }
        ReferenceTables referenceTables;
        for (size_t i = 0; i < arguments.size(); ++i, ++count) {
            const auto& [converter, isReference, isPassedAsHandle] = arguments[i];
            converter->Push(state, values[i], isPassedAsHandle ? &callScope.get() : nullptr);
            if (!isReference) continue;
            WrapInReferenceTable(state, *converter->type, values[i]);
            lua_pushvalue(state, -1);
            referenceTables.all.emplace_back(LuaValue::Pop(state));
        }
        bool hasResult = result->conversion != ValueConverter::Nothing && !method->isConstructor;
        OriginalError originalError;
        int first = call.Run(count, hasResult ? LUA_MULTRET : 0);
        // The function usually returns the result of the original method. If that method has failed, throw its error,
        // because the caller may not expect null.
        if (hasResult && originalError.exception && lua_isnoneornil(state, first))
            std::rethrow_exception(originalError.exception);
        // Don't treat a forgotten `return` as nil, because the caller may use the result without checking it for null.
        if (hasResult && lua_gettop(state) < first)
            throw NullReference(JoinTexts("the patched ", method->name, " returns nothing, but must return ",
                                          result->DescribeExpectedValue()));
        if (hasResult) ReadResult(state, first, resultMemory);
        if (!hasReferences) return;
        try {
            CopyChangedArgumentsBack(state, values, referenceTables.all);
        } catch (...) {
            if (hasResult && !result->isTrivial && !method->resultIsReference) result->type->destruct(resultMemory);
            throw;
        }
    }

private:
    struct Argument {
        const ValueConverter* converter;
        bool isReference;
        bool isPassedAsHandle;
    };

    void PushSelf(lua_State* state, void* self, LazyCallScope& callScope) const {
        if (objectOffset) return PushObject(state, reinterpret_cast<Object*>(static_cast<char*>(self) + *objectOffset));
        // Scripts must not change the null object, so give them a new object of the same type.
        if (self == type->nullObject) return ObjectHandle::PushSharedObject(state, *type, Copier::CreateValue(*type));
        ObjectHandle::Push(state, {type, self, true, callScope.get().object});
    }

    /// Pushes the handle of an object. The handles of the last objects are cached, because patched methods are often
    /// called for the same few objects.
    void PushObject(lua_State* state, Object* object) const {
        int id = object->get_instanceId();
        CachedHandle& entry = cached[id % cached.size()];
        if (entry.id != id) {
            ObjectHandle::PushObject(state, object);
            entry = {id, LuaValue::Pop(state)};
        }
        entry.handle.Push(state);
    }

    void ReadResult(lua_State* state, int index, void* resultMemory) const {
        const std::string what = JoinTexts("the result of the patched ", method->name);
        if (method->resultIsReference) {
            *static_cast<void**>(resultMemory) = ReadReferenceResult(state, index, what);
            return;
        }
        if (result->isTrivial) return ReadStrictly(state, index, *result, resultMemory, what);
        result->type->construct(resultMemory);
        try {
            ReadStrictly(state, index, *result, resultMemory, what);
        } catch (...) {
            result->type->destruct(resultMemory);
            throw;
        }
    }

    /// Returns the address that a patched method must return as its reference. If the script has returned a C++ object,
    /// this is the address of that object. For nil, this is the null object of the type, if it has one. Any other value
    /// is converted, and `GetNextResultStorage` keeps it alive.
    void* ReadReferenceResult(lua_State* state, int index, const std::string& what) const {
        if (lua_isnil(state, index) && result->type->nullObject) return const_cast<void*>(result->type->nullObject);
        std::shared_ptr<void>& kept = GetNextResultStorage(*method);
        const ObjectHandle* handle = ObjectHandle::FromStack(state, index);
        if (void* part =
                handle && handle->IsAlive() ? handle->type->CastToBase(handle->address, *result->type) : nullptr) {
            kept = handle->sharedOwner;
            return part;
        }
        auto value = std::make_shared<DynamicValue>(*result->type);
        ReadStrictly(state, index, *result, value->get(), what);
        kept = value;
        return value->get();
    }

    // Copies the arguments that the script has changed back into the variables of the caller.
    void CopyChangedArgumentsBack(lua_State* state, void** values, const std::vector<LuaTable>& referenceTables) const {
        auto referenceTable = referenceTables.begin();
        for (size_t i = 0; i < arguments.size(); ++i) {
            if (!arguments[i].isReference) continue;
            stack::StackGuard keep(state);
            (referenceTable++)->Get(std::string("value")).Push(state);
            ReadStrictly(state, -1, *arguments[i].converter, values[i], std::string(method->parameters[i].name));
        }
    }

    struct CachedHandle {
        int id = 0;
        LuaValue handle;
    };

    const Type* type;
    const Method* method;
    LuaFunction function;
    mutable std::array<CachedHandle, 16> cached;
    const ValueConverter* result;
    std::vector<Argument> arguments;
    bool hasReferences = false;
    // Offset of engine::Object in `self`. Empty if the class isn't derived from engine::Object.
    std::optional<ptrdiff_t> objectOffset;
};

const ObjectHandle* GetHandle(const LuaValue& value) {
    if (!value) return nullptr;
    stack::StackGuard keep(value.get_machine()->runningThread);
    value.Push(keep.state);
    return ObjectHandle::FromStack(keep.state, -1);  // stays valid, because `value` refers to it
}

/// Returns the address of the base class `type` in the C++ object that a script value refers to. Throws an exception if
/// the object was destroyed or isn't a `type`.
void* GetObjectAddress(const LuaValue& object, const Type& type) {
    const ObjectHandle* handle = GetHandle(object);
    if (!handle || !handle->IsAlive()) throw NullReference(JoinTexts("the ", type.name, " was destroyed or never set"));
    if (void* part = handle->type->CastToBase(handle->address, type)) return part;
    throw std::invalid_argument(JoinTexts("needs ", WithArticle(type.name), ", not ", WithArticle(handle->type->name)));
}

LuaValue ToLuaValue(LuaMachine& machine, const ValueConverter& converter, const void* from, const ObjectHandle* owner) {
    stack::StackGuard keep(machine.runningThread);
    converter.Push(keep.state, from, owner);
    return LuaValue::Pop(keep.state);
}

}  // namespace

Replacement CreateScriptReplacement(const Type& type, const Method& method, LuaFunction function) {
    return MethodReplacement(type, method, std::move(function));
}

void SetOriginalError(std::exception_ptr error) {
    if (OriginalError::current) OriginalError::current->exception = std::move(error);
}

const Type* GetClassOfScriptValue(const LuaValue& object) {
    const ObjectHandle* handle = GetHandle(object);
    return handle && handle->IsAlive() ? handle->type : nullptr;
}

TemporaryScriptAccess::TemporaryScriptAccess() = default;
TemporaryScriptAccess::~TemporaryScriptAccess() = default;

void TemporaryScriptAccess::Push(lua_State* state, const Type& type, void* object) {
    if (type.IsA(TypeOf<Object>()))
        return ObjectHandle::PushObject(state, static_cast<Object*>(type.CastToBase(object, TypeOf<Object>())));
    if (!scope) scope = std::make_unique<CallScope>();
    ObjectHandle::Push(state, {&type, object, true, scope.get()});
}

LuaValue ToScriptValue(LuaMachine& machine, const Type& type, std::shared_ptr<void> object) {
    stack::StackGuard keep(machine.runningThread);
    ObjectHandle::PushSharedObject(keep.state, type, std::move(object));
    return LuaValue::Pop(keep.state);
}

LuaValue CallMethod(LuaMachine& machine, const Type& type, const Method& method, const LuaValue& self,
                    std::span<const LuaValue> argumentValues, bool callsOriginal) {
    void* part = method.isStatic ? nullptr : GetObjectAddress(self, type);
    stack::StackGuard keep(machine.runningThread);
    std::vector<std::unique_ptr<DynamicValue>> values;
    std::vector<void*> arguments;
    std::vector<LuaTable> referenceTables;
    for (size_t i = 0; i < method.parameters.size(); ++i) {
        const Parameter& parameter = method.parameters[i];
        const ValueConverter& converter = ValueConverter::Of(parameter.type());
        LuaValue value = i < argumentValues.size() ? argumentValues[i] : LuaValue();
        referenceTables.emplace_back();
        if (!value && converter.type->nullObject) {
            arguments.push_back(const_cast<void*>(converter.type->nullObject));
            continue;
        }
        if (converter.IsPassedWithoutCopy(parameter)) {
            value.Push(keep.state);
            const Type* named = converter.conversion == ValueConverter::Class ? ReadClass(keep.state, -1) : nullptr;
            arguments.push_back(named ? const_cast<Type*>(named) : GetObjectAddress(value, *converter.type));
            lua_settop(keep.state, keep.top);
            continue;
        }
        void* variable = nullptr;
        if (parameter.isOut || parameter.isReference) {
            value.Push(keep.state);
            if (IsReferenceTable(keep.state, -1)) {
                referenceTables.back() = value.As<LuaTable>();
                value = referenceTables.back().Get("value");
                variable = GetReferencedVariable(keep.state, *converter.type);
            }
            lua_settop(keep.state, keep.top);
        }
        if (!variable) variable = values.emplace_back(std::make_unique<DynamicValue>(*converter.type))->get();
        arguments.push_back(variable);
        if (parameter.isOut) continue;
        value.Push(keep.state);
        ReadStrictly(keep.state, -1, converter, arguments.back(), std::string(parameter.name));
        lua_settop(keep.state, keep.top);
    }

    const ValueConverter& result = ValueConverter::Of(method.result());
    alignas(16) char small[64];
    std::unique_ptr<char[]> large;
    char* resultMemory =
        result.type->size <= sizeof small ? small : (large.reset(new char[result.type->size]), large.get());
    if (callsOriginal)
        Replacements::CallOriginal(method, part, arguments.data(), resultMemory);
    else
        method.Call(part, arguments.data(), resultMemory);
    LuaValue returned;
    if (method.resultIsReference) {
        static const ObjectHandle kLasting{nullptr, nullptr};  // owner of values that are never destroyed
        returned = ToLuaValue(machine, result, *reinterpret_cast<void**>(resultMemory),
                              method.isStatic ? &kLasting : GetHandle(self));
    } else if (result.conversion != ValueConverter::Nothing) {
        returned = ToLuaValue(machine, result, resultMemory, nullptr);
        if (!result.isTrivial) result.type->destruct(resultMemory);
    }
    for (size_t i = 0; i < referenceTables.size(); ++i)
        if (referenceTables[i])
            referenceTables[i].Set(
                "value", ToLuaValue(machine, ValueConverter::Of(method.parameters[i].type()), arguments[i], nullptr));
    return returned;
}

LuaValue GetField(LuaMachine& machine, const Type& type, const Field& field, const LuaValue& self) {
    void* at = field.address ? field.address : field.GetAddress(GetObjectAddress(self, type));
    return ToLuaValue(machine, ValueConverter::Of(field.type()), at, field.address ? nullptr : GetHandle(self));
}

void SetField(const Type& type, const Field& field, const LuaValue& self, const LuaValue& newValue) {
    if (field.isConstant) throw std::invalid_argument(JoinTexts(type.name, ".", field.name, " is read-only"));
    void* at = field.address ? field.address : field.GetAddress(GetObjectAddress(self, type));
    const ValueConverter& converter = ValueConverter::Of(field.type());
    LuaMachine* machine = newValue ? newValue.get_machine() : self.get_machine();
    if (!machine) throw NullReference(JoinTexts(field.name, " can't be nil"));
    stack::StackGuard keep(machine->runningThread);
    newValue.Push(keep.state);
    if (converter.conversion <= ValueConverter::Enum && lua_isnil(keep.state, -1))
        ThrowWrongType(keep.state, -1, converter, std::string(field.name));
    if (!converter.ReadAllOrNothing(keep.state, -1, at))
        ThrowWrongType(keep.state, -1, converter, std::string(field.name));
}

}  // namespace brawl::engine
