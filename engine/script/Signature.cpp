#include "engine/script/Signature.h"

#include <algorithm>

#include "engine/script/Classes.h"

namespace brawl::engine {

Signature::Signature(std::span<const Parameter> parameters, const Type& resultType, bool resultIsReference)
    : result(&Carrier::Of(resultType)), resultIsReference(resultIsReference) {
    auto place = [&](const Type& type) {
        uint32_t align = std::max<uint32_t>(type.align, 1);
        uint32_t at = (size + align - 1) / align * align;
        size = at + std::max<uint32_t>(type.size, 8);
        return at;
    };
    resultOffset = place(resultIsReference ? TypeOf<uint64_t>() : resultType);
    for (const Parameter& parameter : parameters) {
        const Type& type = parameter.type();
        Argument argument{&Carrier::Of(type), &parameter, 0, false, false};
        argument.inPlace = argument.carrier->IsInPlace(parameter);
        if (argument.inPlace && parameter.isOut)
            throw std::invalid_argument(Joined("out<", type.name, "> for scripts"));
        argument.returned = parameter.isOut || (parameter.isReference && !argument.inPlace);
        if (!argument.inPlace) argument.offset = place(type);
        arguments.push_back(argument);
        if (parameter.isOut) continue;
        ++most;
        if (!parameter.makeDefault) fewest = most;
    }
    if (arguments.size() > 16) throw std::length_error("functions for scripts take 16 arguments at most");
}

int Signature::Fit(lua_State* state, int first, int count) const {
    if (count < fewest || count > most) return 0;
    int fit = 1, index = first;
    for (const Argument& argument : arguments) {
        if (argument.parameter->isOut) continue;
        if (index >= first + count) break;
        bool useDefault = argument.parameter->makeDefault && lua_isnil(state, index);
        int own = useDefault ? 1 : argument.carrier->Fit(state, index);
        if (own == 0) return 0;
        fit += own;
        ++index;
    }
    return fit;
}

void* Signature::ReadInPlace(lua_State* state, int index, const Argument& argument) const {
    if (argument.carrier->way == Carrier::Class) {
        const Type* type = ReadClass(state, index);
        if (!type) throw ScriptMistake("there is no such class");
        return const_cast<Type*>(type);
    }
    const Handle* handle = Handle::At(state, index);
    const Type& wanted = *argument.carrier->type;
    void* part = handle && handle->Lives() ? handle->type->CastToBase(handle->self, wanted) : nullptr;
    if (!part) throw ScriptMistake("needs " + argument.carrier->Describe());
    return part;
}

void Signature::Mismatch(lua_State* state, int first, size_t number) const {
    int given = lua_gettop(state) - first + 1;
    if (given < fewest || given > most)
        throw ScriptMistake("takes " + std::to_string(fewest) +
                            (most > fewest ? " to " + std::to_string(most) : std::string()) +
                            (most == 1 ? " argument, not " : " arguments, not ") + std::to_string(given));
    int place = 1;
    for (size_t i = 0; i < number; ++i) place += !arguments[i].parameter->isOut;
    const int at = first + place - 1;
    const Handle* handle = Handle::At(state, at);
    throw ScriptMistake("argument " + std::to_string(place) + " (" + std::string(arguments[number].parameter->name) +
                        ") must be " + arguments[number].carrier->Describe() + ", not " +
                        (handle ? "a " + std::string(handle->type->name) : luaL_typename(state, at)));
}

}  // namespace brawl::engine
