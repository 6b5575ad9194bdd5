/*
 * Moves values between C++ and Lua through one cached converter for each C++ type. The kind of
 * conversion is chosen once, when a type is first looked up, and pushing, reading, rating and
 * describing a value all switch on it. Converters of structs, lists and pointers hand their
 * fields, elements and targets to other converters, so nested values are handled by recursion. A
 * struct travels either as a table, which is a copy, or as a handle, which refers to a C++ object
 * and may carry what keeps that object alive. The stack functions at the end look up the converter
 * and start the same process.
 */
#include "engine/script/ValueConverter.h"

#include <fmt/format.h>

#include <any>
#include <cmath>
#include <cstring>
#include <unordered_map>

#include "engine/scene/Copier.h"
#include "engine/script/Classes.h"

namespace brawl::engine {

// --- Choosing how a type is converted

// Returns whether scripts can access all fields of a struct. Such a struct becomes a Lua table. Other structs don't,
// because the table would lack some fields.
static bool HasOnlyPublicFields(const Type& type) {
    // A table also requires that the struct can be constructed and assigned, because `Of` builds a
    // sample of it and `ReadAllOrNothing` copies a finished value. `any` stays false for a struct
    // without instance fields, which therefore becomes a handle.
    bool any = false, all = type.construct && type.assign;
    type.ForEachField(nullptr, [&](const Field& field, void*) {
        if (field.address) return;  // static fields don't belong to the value
        any = true;
        // In a type that is marked `script`, one unmarked field is enough to rule out a table. In
        // a type without the mark, only `fromTemplate` decides.
        all = all && field.fromTemplate && (field.script || !type.script);
    });
    return any && all;
}

// Searches the bases recursively too, so a class that merely inherits a virtual method counts.
// Such a struct doesn't become a table, because the object may belong to a derived class whose
// further fields would be lost.
static bool HasVirtualMethods(const Type& type) {
    for (const Method& method : type.methods)
        if (method.isVirtual) return true;
    for (const Base& base : type.bases)
        if (HasVirtualMethods(base.type())) return true;
    return false;
}

// Compares types by address, which requires that a type has a single description. Under `Struct`,
// LuaValue and Type must be tested before the general rule, which would otherwise treat them as
// ordinary structs.
static ValueConverter::Conversion ChooseConversion(const Type& type) {
    switch (type.kind) {
        case Kind::Void: return ValueConverter::Nothing;
        case Kind::Bool: return ValueConverter::Bool;
        case Kind::Integer:
            // An unsigned 32-bit integer also has size 4, but goes to `OtherInteger`, because
            // 3000000000, for example, doesn't fit into the int32_t that the fast path uses.
            return type.size == 4 && type.isSigned ? ValueConverter::Int32 : ValueConverter::OtherInteger;
        case Kind::Float: return type.size == 4 ? ValueConverter::Float : ValueConverter::Double;
        case Kind::Enum: return ValueConverter::Enum;
        case Kind::String: return ValueConverter::Text;
        case Kind::Object: return ValueConverter::EngineObject;
        case Kind::Reference: return ValueConverter::Reference;
        case Kind::SharedPtr: return ValueConverter::Shared;
        case Kind::Pointer: return ValueConverter::Pointer;
        case Kind::List: return ValueConverter::List;
        case Kind::Function: return ValueConverter::Function;
        case Kind::CallbackList: return ValueConverter::Listeners;
        case Kind::Struct:
            if (type.IsA(TypeOf<LuaValue>())) return ValueConverter::LuaReference;
            if (&type == &TypeOf<Type>()) return ValueConverter::Class;
            return HasOnlyPublicFields(type) && !HasVirtualMethods(type) ? ValueConverter::StructAsTable
                                                                         : ValueConverter::StructAsHandle;
        default:
            if (&type == &TypeOf<const Type*>()) return ValueConverter::ClassOrNone;
            return &type == &TypeOf<std::any>() ? ValueConverter::Any : ValueConverter::StructAsHandle;
    }
}

/// Returns the type that a list, reference or std::shared_ptr contains. Returns `void` for a class without a
/// definition; scripts read references to it as nil.
static const Type& GetElementType(const Type& type) {
    try {
        return type.element();
    } catch (const std::invalid_argument&) {
        return TypeOf<void>();
    }
}

// Fields are resolved by recursive calls that insert into the same map while `converter` is still
// being filled, so this relies on entries not moving. For lists and pointers only the element type
// is stored here; its converter is looked up when a value is converted.
const ValueConverter& ValueConverter::Of(const Type& type) {
    static std::unordered_map<const Type*, ValueConverter> converters;  // references to its entries stay valid
    auto [found, isNew] = converters.try_emplace(&type);
    ValueConverter& converter = found->second;
    if (!isNew) return converter;
    converter.type = &type;
    converter.conversion = ChooseConversion(type);
    // Relies on the order of the enum: the kinds up to `Enum` are plain bytes, and `Text` is the
    // first one that needs a constructor. A new kind that is inserted before `Enum` counts as
    // trivial.
    converter.isTrivial = converter.conversion <= Enum;
    converter.isVirtual = HasVirtualMethods(type);
    if (type.element) converter.elementType = &GetElementType(type);
    if (converter.conversion == StructAsTable) {
        DynamicValue sample(type);  // needed to find the offsets of inherited fields
        type.ForEachField(sample.get(), [&](const Field& field, void* at) {
            if (field.address) return;
            // Measures from the start of the whole object, not of the base that declares the
            // field. If a base starts at byte 16 and its field lies 4 bytes into it, the offset is
            // 20. `Push` and `Read` can then reach the field by adding one number.
            auto offset = static_cast<char*>(at) - static_cast<char*>(sample.get());
            converter.fields.push_back({field.name, &Of(field.type()), static_cast<uint32_t>(offset)});
        });
    }
    return converter;
}

// `Read` refuses `Class`, `EngineObject` and `Listeners` altogether, so their parameters have to
// receive the script's own object. A struct with a handle is copied for a by-value parameter,
// unless it can't be constructed or assigned.
bool ValueConverter::IsPassedWithoutCopy(const Parameter& parameter) const {
    return conversion == Class || conversion == EngineObject || conversion == Listeners ||
           (conversion == StructAsHandle && (parameter.isReference || !type->assign || !type->construct));
}

// --- Converting C++ values to Lua values

/// Pushes the value that a LuaValue refers to. If it belongs to another Lua environment, scripts get a handle that they
/// can only pass on.
static void PushLuaValue(lua_State* state, const Type& type, const LuaValue& value) {
    // A Lua value lives in its own environment and can't be put on the stack of another one. The
    // handle keeps `type`, so a derived class such as LuaFunction is still recognized when the
    // handle comes back.
    if (!value || value.get_machine() == &LuaMachine::Of(state)) return value.Push(state);
    ObjectHandle::PushCopy(state, type, &value);
}

/// Returns the Lua value in a handle that was created by `PushLuaValue`, or null if the value at `index` isn't such a
/// handle.
static const LuaValue* GetForeignLuaValue(lua_State* state, int index) {
    const ObjectHandle* handle = ObjectHandle::FromStack(state, index);
    void* value = handle ? handle->type->CastToBase(handle->address, TypeOf<LuaValue>()) : nullptr;
    return static_cast<const LuaValue*>(value);
}

// Widens an integer of 1 to 8 bytes to 64 bits. The bytes land at the low end of a zeroed value,
// and for a signed type the two shifts copy the sign bit into the unused upper bits. For an
// int16_t of -2, `value` is first 65534 and `unused` is 48; shifting left and right by 48 gives
// -2. An unsigned type keeps 65534.
static int64_t ReadInteger(const Type& type, const void* source) {
    int64_t value = 0;
    std::memcpy(&value, source, type.size);  // little-endian
    int unused = 64 - 8 * static_cast<int>(type.size);
    return type.isSigned ? value << unused >> unused : value;
}

void ValueConverter::Push(lua_State* state, const void* source, const ObjectHandle* owner) const {
    switch (conversion) {
        case Nothing: return lua_pushnil(state);
        case Bool: return lua_pushboolean(state, *static_cast<const bool*>(source));
        case Int32: return lua_pushinteger(state, *static_cast<const int32_t*>(source));
        case OtherInteger:
            // Handled apart from `ReadInteger`, whose signed result would turn a uint64_t of 2^63
            // or more into a negative number. Lua numbers are doubles here, so integers beyond
            // 2^53 may be rounded.
            if (type->size == 8)
                return lua_pushnumber(state, type->isSigned
                                                 ? static_cast<lua_Number>(*static_cast<const int64_t*>(source))
                                                 : static_cast<lua_Number>(*static_cast<const uint64_t*>(source)));
            [[fallthrough]];
        case Enum: return lua_pushnumber(state, static_cast<lua_Number>(ReadInteger(*type, source)));
        case Float: return lua_pushnumber(state, *static_cast<const float*>(source));
        case Double: return lua_pushnumber(state, *static_cast<const double*>(source));
        case Text: {
            std::string_view text = type->getString(source);
            // A view without a data pointer stands for a missing text and becomes nil, while a
            // text of length 0 that has a pointer stays a text.
            return text.data() ? PushText(state, text) : lua_pushnil(state);
        }
        case StructAsTable: return PushStructAsTable(state, source);
        case EngineObject: {
            // The `Object` part may start at another address than `source`, so the pointer must be
            // cast through the type description before it is treated as an `Object*`.
            void* whole = type->CastToBase(const_cast<void*>(source), TypeOf<Object>());
            return ObjectHandle::PushObject(state, static_cast<Object*>(whole));
        }
        case Reference: return ObjectHandle::PushObject(state, type->getReference(source));
        case Shared: return ObjectHandle::PushSharedObject(state, *elementType, type->getShared(source));
        case Pointer: {
            void* target = *static_cast<void* const*>(source);
            if (!target) return lua_pushnil(state);
            // The pointer may be declared with a base class. The converter of the exact class does
            // the work, with the address that belongs to that class, so scripts see the members of
            // the derived class too.
            auto [exact, object] = FindExactClass(*elementType, target);
            // An object without a description can't be copied, but scripts can pass it on.
            static const ObjectHandle kNoOwner{nullptr, nullptr};
            // Any owner, even this empty one, makes the last case push a handle to the object
            // itself instead of trying to copy it.
            if (!owner && exact == &TypeOf<typing::ForeignClass>()) owner = &kNoOwner;
            return Of(*exact).Push(state, object, owner);
        }
        case Function: return PushCppFunction(state, *type, source);
        case LuaReference: return PushLuaValue(state, *type, *static_cast<const LuaValue*>(source));
        case Class: return PushClassTable(state, *static_cast<const Type*>(source));
        case ClassOrNone: {
            auto* shown = *static_cast<const Type* const*>(source);
            return shown ? PushClassTable(state, *shown) : lua_pushnil(state);
        }
        case Any: {
            auto& any = *static_cast<const std::any*>(source);
            // Matches only a std::any that holds exactly a LuaValue, which is what `Read` stores
            // for ordinary script values. Other contents go out as a handle to a copy of the whole
            // std::any, which `Read` recognizes by its type and unpacks again.
            if (auto* kept = std::any_cast<LuaValue>(&any)) return PushLuaValue(state, TypeOf<LuaValue>(), *kept);
            return any.has_value() ? ObjectHandle::PushCopy(state, *type, source) : lua_pushnil(state);
        }
        case StructAsHandle:
        case List:
        case Listeners:
            if (source == type->nullObject) return lua_pushnil(state);
            if (!owner && !(type->assign && type->construct)) {
                // An abstract class can't be copied, but the exact class of the object can.
                auto [exact, object] = FindExactClass(*type, const_cast<void*>(source));
                // Goes through the converter of the exact class, which decides anew whether the
                // value becomes a table or a handle. The comparison prevents endless recursion
                // when the class is already exact.
                if (exact != type) return Of(*exact).Push(state, object);
            }
            if (!owner) return ObjectHandle::PushCopy(state, *type, source);
            // The value is part of the owner's object, so the new handle takes over what the owner
            // depends on. Thanks to `sharedOwner`, a struct inside a shared object can later be
            // read as a std::shared_ptr of its own.
            return ObjectHandle::Push(
                state, {type, const_cast<void*>(source), owner->dependsOnObject, owner->object, owner->sharedOwner});
    }
}

void ValueConverter::PushStructAsTable(lua_State* state, const void* source) const {
    // Each level of nested structs keeps its table and a key on the stack while the inner value is
    // pushed. Reserving room at each level ends very deep nesting with a Lua error instead of
    // overrunning the stack.
    luaL_checkstack(state, 12, "too many nested values");
    lua_createtable(state, 0, static_cast<int>(fields.size()));
    CopyFieldsToTable(state, lua_gettop(state), source);
    // The metatable marks the table with its C++ type. `RateValueMatch` compares it to tell a
    // converted struct from a table that a script wrote by hand.
    PushStructMetatable(state, *type);
    lua_setmetatable(state, -2);
}

// `index` must be absolute, because the key and the value are pushed before the table is accessed
// and would shift a negative index.
void ValueConverter::CopyFieldsToTable(lua_State* state, int index, const void* source) const {
    for (const FieldConverter& field : fields) {
        PushText(state, field.name);
        // Passes no owner, so a list inside the struct is copied as well. Changing it in the table
        // leaves the C++ struct as it is.
        field.converter->Push(state, static_cast<const char*>(source) + field.offset);
        lua_rawset(state, index);
    }
}

// --- Converting Lua values to C++ values

static bool ReadNumber(lua_State* state, int index, lua_Number& target) {
    lua_Number number = lua_tonumber(state, index);
    // lua_tonumber returns 0 for a value that isn't a number, so only 0 needs the second check.
    // The text "12" is accepted as 12 and "0" as 0, while "abc" is refused and `target` keeps its
    // value.
    if (number == 0 && !lua_isnumber(state, index)) return false;
    target = number;
    return true;
}

bool ValueConverter::Read(lua_State* state, int index, void* target) const {
    switch (conversion) {
        case Nothing: return true;
        case Bool:
            // A missing value counts as false, but numbers and texts are refused, although Lua
            // itself would treat them as true.
            if (!lua_isboolean(state, index) && !lua_isnil(state, index)) return false;
            *static_cast<bool*>(target) = lua_toboolean(state, index);
            return true;
        case Int32: {
            // Fractions are cut off, so 2.9 becomes 2 and -2.9 becomes -2. The step through
            // int64_t makes larger numbers wrap around: 3000000000 becomes -1294967296.
            lua_Number number;
            if (!ReadNumber(state, index, number)) return false;
            *static_cast<int32_t*>(target) = static_cast<int32_t>(static_cast<int64_t>(number));
            return true;
        }
        case OtherInteger: {
            if (!lua_isnumber(state, index)) return false;
            lua_Integer value = lua_tointeger(state, index);
            // Copies the lowest bytes, which come first in little-endian order. There is no range
            // check: 300 read into a uint8_t becomes 44.
            std::memcpy(target, &value, type->size);
            return true;
        }
        case Float: {
            lua_Number number;
            if (!ReadNumber(state, index, number)) return false;
            *static_cast<float*>(target) = static_cast<float>(number);
            return true;
        }
        case Double: return ReadNumber(state, index, *static_cast<lua_Number*>(target));
        case Enum: return ReadEnum(state, index, target);
        case Text: {
            if (!lua_isstring(state, index) && !lua_isnil(state, index)) return false;
            size_t length = 0;
            // lua_tolstring replaces a number on the stack by its text, so the script value at
            // `index` can change its Lua type here. The length is passed on because a Lua text may
            // contain zero bytes.
            const char* text = lua_tolstring(state, index, &length);
            type->setString(target, text ? std::string_view(text, length) : std::string_view("", 0));
            return true;
        }
        case StructAsTable:
            return lua_istable(state, index) ? ReadStructFromTable(state, index, target)
                                             : ReadObjectFromHandle(state, index, target);
        case Shared:
            if (lua_istable(state, index)) return ReadTableAsNewObject(state, index, target);
            [[fallthrough]];
        case Reference:
        case Pointer:
        case StructAsHandle: return ReadObjectFromHandle(state, index, target);
        case List: return ReadList(state, index, target);
        case Function: return ReadFunction(state, index, target);
        case LuaReference: return ReadAsLuaValue(state, index, target);
        case Any: {
            auto& any = *static_cast<std::any*>(target);
            // Unpacks a handle to a std::any first, and then a value of another Lua environment,
            // so that something a script merely passed on arrives as it was. Everything else is
            // kept as a LuaValue; `Pop` consumes the pushed copy and leaves the argument in place.
            if (const ObjectHandle* handle = ObjectHandle::FromStack(state, index); handle && handle->type == type)
                any = *static_cast<const std::any*>(handle->address);
            else if (const LuaValue* value = GetForeignLuaValue(state, index))
                any = *value;
            else
                any = (lua_pushvalue(state, index), LuaValue::Pop(state));
            return true;
        }
        case ClassOrNone: {
            const Type* named = ReadClass(state, index);
            // `ReadClass` returns null both for nil and for an unknown class. Only nil may set the
            // pointer to null; an unknown class leaves it unchanged and fails.
            if (named || lua_isnil(state, index)) *static_cast<const Type**>(target) = named;
            return named || lua_isnil(state, index);
        }
        default: return false;
    }
}

// Tables and lists are written piece by piece, so they are first read into a temporary value. If
// the third element of {1, 2, "x"} isn't a number, or a struct field throws, the target hasn't
// been touched. Fields that a table omits come from the new temporary value, whereas a plain
// `Read` keeps what the target had. A type that can't be assigned is read directly.
bool ValueConverter::ReadAllOrNothing(lua_State* state, int index, void* target) const {
    if ((conversion != StructAsTable && conversion != List) || !type->assign) return Read(state, index, target);
    DynamicValue value(*type);
    if (!Read(state, index, value.get())) return false;
    type->assign(target, value.get());
    return true;
}

// With 5 values on the stack, -1 becomes 5, which stays correct when more values are pushed.
// Pseudo-indices such as LUA_REGISTRYINDEX are negative too and must not be passed.
static int ToAbsoluteIndex(lua_State* state, int index) { return index < 0 ? lua_gettop(state) + index + 1 : index; }

/// Creates a C++ object from a Lua table, so that scripts can pass a table to a function that expects a
/// std::shared_ptr.
bool ValueConverter::ReadTableAsNewObject(lua_State* state, int index, void* target) const {
    const ValueConverter& record = Of(*elementType);
    if (record.conversion != StructAsTable) return false;
    std::shared_ptr<void> made = Copier::CreateValue(*elementType);
    if (!record.ReadStructFromTable(state, index, made.get())) return false;
    // The pointer is replaced only after all fields were read, so a failure leaves the previous
    // object in place.
    type->setShared(target, made);
    return true;
}

// Looks up the known fields instead of walking the table, so keys that match no field are ignored.
// A field that is nil keeps its present value, which means that an empty table is accepted and
// changes nothing.
bool ValueConverter::ReadStructFromTable(lua_State* state, int index, void* target) const {
    index = ToAbsoluteIndex(state, index);
    if (lua_objlen(state, index) > 0) return false;  // a list such as {0, 5, 0}, which doesn't name the fields
    for (const FieldConverter& field : fields) {
        PushText(state, field.name);
        lua_rawget(state, index);
        bool fits = lua_isnil(state, -1) || field.converter->Read(state, -1, static_cast<char*>(target) + field.offset);
        // A wrong field throws instead of returning false, so that the message can name it, for
        // example "Point.x must be a number". Fields before it are already written by then.
        if (!fits)
            throw ScriptCallError(
                JoinTexts(type->name, ".", field.name, " must be ", field.converter->DescribeExpectedValue()));
        lua_pop(state, 1);
    }
    return true;
}

bool ValueConverter::ReadEnum(lua_State* state, int index, void* target) const {
    int64_t number = 0;
    // Checks the actual Lua type, because lua_isnumber would also accept the text "2", which is
    // treated as a name here.
    if (lua_type(state, index) == LUA_TNUMBER) {
        number = lua_tointeger(state, index);
        // If the values of the enum are 0, 1, 2 and so on, refuse all other numbers, because C++ may use the value as
        // the index of a list.
        bool isConsecutive = !type->values.empty() && type->values.front().value == 0 &&
                             type->values.back().value == static_cast<int64_t>(type->values.size()) - 1;
        // The cast turns negative numbers into huge ones, so one comparison covers both ends: for
        // the values 0, 1, 2 it refuses 3 and also -1. An enum with the values 1, 2, 4 doesn't
        // count as consecutive, so a combination such as 3 is accepted.
        if (isConsecutive && static_cast<uint64_t>(number) >= type->values.size()) return false;
    } else if (lua_type(state, index) == LUA_TSTRING) {
        const EnumValue* found = nullptr;
        for (const EnumValue& value : type->values)
            if (value.name == lua_tostring(state, index)) found = &value;
        if (!found) return false;
        number = found->value;
    } else {
        return false;
    }
    std::memcpy(target, &number, type->size);
    return true;
}

bool ValueConverter::ReadObjectFromHandle(lua_State* state, int index, void* target) const {
    const ObjectHandle* handle = ObjectHandle::FromStack(state, index);
    if (!handle) {
        // Nil is possible only for the kinds that point to something and therefore have an element
        // type. A struct that is held by value has no empty state and refuses it.
        if (!lua_isnil(state, index) || !elementType) return false;
        if (conversion == Reference)
            type->setReferenceUnchecked(target, nullptr, nullptr);
        else if (conversion == Shared)
            type->setShared(target, nullptr);
        else
            *static_cast<void**>(target) = nullptr;
        return true;
    }
    const Type& wanted = elementType ? *elementType : *type;
    if (handle->type != &wanted && !handle->type->IsA(wanted)) return false;
    if (conversion == Reference) {
        // A reference to a destroyed object is read as null, whereas the other kinds throw below,
        // because they need the object itself.
        Object* object = handle->object.get();  // null if the object was destroyed
        type->setReferenceUnchecked(target, object ? handle->type->CastToBase(handle->address, wanted) : nullptr,
                                    object);
        return true;
    }
    if (!handle->IsAlive()) throw ScriptCallError(JoinTexts("this ", handle->type->name, " was destroyed"));
    // A base class may start at another address inside the object, so the address in the handle
    // can't be used directly.
    void* part = handle->type->CastToBase(handle->address, wanted);
    if (conversion == Shared) {
        if (!handle->sharedOwner) return false;
        // Shares the reference count of the existing owner but points to the wanted part. A
        // std::shared_ptr made from the bare address would have its own count and destroy the
        // object a second time.
        type->setShared(target, std::shared_ptr<void>(handle->sharedOwner, part));
    } else if (conversion == Pointer) {
        *static_cast<void**>(target) = part;
    } else if (!type->assign) {  // can't be copied, for example a std::map
        return false;
    } else {
        // If the handle holds a derived class, only the part that belongs to the wanted class is
        // copied.
        type->assign(target, part);
    }
    return true;
}

bool ValueConverter::ReadList(lua_State* state, int index, void* target) const {
    index = ToAbsoluteIndex(state, index);
    // Nil means an empty list, but only for a list that can change its size.
    if (lua_isnil(state, index) && type->resize) {
        type->resize(target, 0);
        return true;
    }
    const ObjectHandle* handle = ObjectHandle::FromStack(state, index);
    if (handle ? handle->type->kind != Kind::List : !lua_istable(state, index)) return false;
    if (handle && !handle->IsAlive()) return false;
    // A list of the same type is copied as a whole. A handle to another list type continues below
    // and is converted element by element, for example from integers to floats.
    if (handle && handle->type == type) {
        if (!type->assign) return false;
        type->assign(target, handle->address);
        return true;
    }
    int count = stack::GetElementCount(state, index);
    // A list of fixed size needs exactly as many elements as it has: one of 3 refuses a table with
    // 2.
    if (type->resize)
        type->resize(target, count);
    else if (static_cast<size_t>(count) != type->count(target))
        return false;
    const ValueConverter& item = Of(*elementType);
    bool fits = true;
    for (int i = 0; i < count && fits; ++i) {
        stack::PushElement(state, index, i + 1);
        // Stops at the first element that doesn't fit. The list then has its new size and the
        // elements read so far; callers that can't accept this use `ReadAllOrNothing`.
        type->EditItem(target, i, [&](void* at) { fits = item.Read(state, -1, at); });
        lua_pop(state, 1);
    }
    return fits;
}

// Returns the object that owns the script in which the function was written. If the script has no owner, returns the
// Lua environment.
static Ref<Object> GetScriptOwner(lua_State* state, int function) {
    stack::StackGuard keep(state);
    // The owner is looked up through the metatable of the function's environment table, so
    // functions that share an environment share the owner.
    lua_getfenv(state, function);
    if (lua_getmetatable(state, -1)) {
        lua_getfield(state, -1, "owner");
        if (const ObjectHandle* owner = ObjectHandle::FromStack(state, -1)) return owner->object;
    }
    return LuaMachine::Of(state).environment;
}

bool ValueConverter::ReadFunction(lua_State* state, int index, void* target) const {
    if (lua_isnil(state, index)) {
        // Nil assigns a newly constructed function object, which clears a callback that was set
        // before.
        type->assign(target, DynamicValue(*type).get());
        return true;
    }
    if (!lua_isfunction(state, index)) return false;
    // The type must be identical. A C++ function with another signature is wrapped below like a
    // function written in Lua.
    if (const ObjectHandle* own = GetCppFunction(state, index); own && own->type == type) {
        // Assign the original C++ function, so that it can be found in a callback list and removed.
        type->assign(target, own->address);
        return true;
    }
    // The callback does nothing after the owner of the script was destroyed. The key identifies the Lua function, so
    // that scripts can remove the callback again.
    std::string key = fmt::format("script function {}", lua_topointer(state, index));
    Ref<Object> owner = GetScriptOwner(state, index);
    // `Pop` takes the value from the top, so a copy is pushed and the argument stays. A negative
    // `index` would mean another value after this push, so the key and the owner are determined
    // first.
    lua_pushvalue(state, index);
    AnyFunction callable = WrapLuaFunction(*type, LuaFunction(LuaValue::Pop(state)), owner);
    if (type->setOwnedFunction)
        type->setOwnedFunction(target, owner.get(), key.c_str(), std::move(callable));
    else
        type->setFunction(target, std::move(callable));
    return true;
}

bool ValueConverter::ReadAsLuaValue(lua_State* state, int index, void* target) const {
    bool acceptsAnyValue = type == &TypeOf<LuaValue>();
    // For a derived class, the value inside the handle is unpacked after its class was checked. A
    // plain LuaValue accepts anything and keeps the handle itself.
    if (!acceptsAnyValue && GetForeignLuaValue(state, index)) return ReadObjectFromHandle(state, index, target);
    bool fits = lua_isnil(state, index) || acceptsAnyValue ||
                (type->IsA(TypeOf<LuaFunction>()) ? lua_isfunction(state, index) : lua_istable(state, index));
    if (!fits) return false;
    lua_pushvalue(state, index);
    *static_cast<LuaValue*>(target) = LuaValue::Pop(state);
    return true;
}

// --- Choosing the overload that a script calls

int ValueConverter::RateValueMatch(lua_State* state, int index) const {
    int kind = lua_type(state, index);
    const ObjectHandle* handle = ObjectHandle::FromStack(state, index);
    auto isA = [&](const Type& wanted) { return handle->type == &wanted ? 3 : handle->type->IsA(wanted) ? 2 : 0; };
    switch (conversion) {
        case Bool: return kind == LUA_TBOOLEAN ? 3 : kind == LUA_TNIL;
        case Int32:
        case OtherInteger:
            if (kind == LUA_TNUMBER)
                return std::floor(lua_tonumber(state, index)) == lua_tonumber(state, index) ? 3 : 1;
            return lua_isnumber(state, index);
        case Float:
        case Double: return kind == LUA_TNUMBER ? 2 : lua_isnumber(state, index);
        case Enum: return kind == LUA_TNUMBER || kind == LUA_TSTRING ? 2 : 0;
        case Text: return kind == LUA_TSTRING ? 3 : kind == LUA_TNUMBER || kind == LUA_TNIL;
        case StructAsTable: {
            if (handle) return isA(*type);
            if (kind != LUA_TTABLE) return 0;
            // A table without a metatable was probably written by hand and is a weak match,
            // whatever its fields are. A table marked as another struct is no match at all, so
            // overloads for two structs can be told apart.
            if (!lua_getmetatable(state, index)) return 1;
            PushStructMetatable(state, *type);
            bool same = lua_rawequal(state, -1, -2);
            lua_pop(state, 2);
            return same ? 3 : 0;
        }
        case Shared:
            // A table can be read as a new shared object only if the element type converts from
            // tables, so it is rated by that type's own rule.
            if (kind == LUA_TTABLE && !handle)
                return Of(*elementType).conversion == StructAsTable ? Of(*elementType).RateValueMatch(state, index) : 0;
            [[fallthrough]];
        case Reference:
        case Pointer: return handle ? isA(*elementType) : kind == LUA_TNIL;
        case StructAsHandle: return handle ? isA(*type) : 0;
        case List:
            if (kind == LUA_TNIL) return type->resize ? 2 : 0;  // prefers an empty list to the value false
            return handle ? (handle->type == type ? 3 : handle->type->kind == Kind::List) : kind == LUA_TTABLE;
        case Function: return kind == LUA_TFUNCTION ? 3 : kind == LUA_TNIL;
        case LuaReference:
            if (type == &TypeOf<LuaValue>() || kind == LUA_TNIL) return 1;
            return kind == (type->IsA(TypeOf<LuaFunction>()) ? LUA_TFUNCTION : LUA_TTABLE) ? 3 : 0;
        case Any: return 1;
        case ClassOrNone:
            if (kind == LUA_TNIL) return 1;
            [[fallthrough]];
        // A class table is an exact match. A class name rates 1, so that an overload that takes a
        // text, which rates 3, is preferred.
        case Class: return ReadClass(state, index) ? (kind == LUA_TTABLE ? 3 : 1) : 0;
        default: return 0;
    }
}

// The result has to fit after "must be" in an error message. A list describes its elements
// recursively, and kinds that point to something are described by the name of their target.
std::string ValueConverter::DescribeExpectedValue() const {
    switch (conversion) {
        case Bool: return "true or false";
        case Int32:
        case OtherInteger:
        case Float:
        case Double: return "a number";
        case Text: return "a text";
        case Enum: return JoinTexts("a name or number of the enum ", type->name);
        case List: return JoinTexts("a list in which each element is ", Of(*elementType).DescribeExpectedValue());
        case Function: return "a function";
        case LuaReference: return type->IsA(TypeOf<LuaFunction>()) ? "a function" : "a table";
        case Class:
        case ClassOrNone: return "a class or its name";
        default: return WithArticle(elementType ? elementType->name : type->name);
    }
}

// --- Functions that Stack.h declares

namespace stack {

// Gives no owner, so lists and structs with handles normally reach the script as copies.
void PushValueOfType(lua_State* state, const Type& type, const void* value) {
    ValueConverter::Of(type).Push(state, value);
}

bool ReadValueOfType(lua_State* state, int index, const Type& type, void* value) {
    return ValueConverter::Of(type).Read(state, index, value);
}

void PushObject(lua_State* state, Object* object) { ObjectHandle::PushObject(state, object); }

// Returns null both for a value that isn't a handle and for a handle whose object was destroyed.
Object* ReadObject(lua_State* state, int index) {
    const ObjectHandle* handle = ObjectHandle::FromStack(state, index);
    return handle ? handle->object.get() : nullptr;
}

std::optional<std::string> ReadText(lua_State* state, int index) {
    if (!lua_isstring(state, index)) return std::nullopt;
    size_t length;
    const char* text = lua_tolstring(state, index, &length);
    // Copies the text, because Lua may free its own once the value has left the stack.
    return std::string(text, length);
}

int GetElementCount(lua_State* state, int index) {
    const ObjectHandle* handle = ObjectHandle::FromStack(state, index);
    // A list whose owner was destroyed counts as empty, so loops over it end at once instead of
    // reading freed memory.
    if (handle && handle->type->kind == Kind::List)
        return handle->IsAlive() ? static_cast<int>(handle->type->count(handle->address)) : 0;
    return lua_istable(state, index) ? static_cast<int>(lua_objlen(state, index)) : 0;
}

void PushElement(lua_State* state, int index, int number) {
    const ObjectHandle* handle = ObjectHandle::FromStack(state, index);
    // `number` starts at 1 as in Lua, while C++ lists start at 0.
    if (handle) return PushListElement(state, *handle, number - 1);
    lua_rawgeti(state, index, number);
}

}  // namespace stack
}  // namespace brawl::engine
