#include "engine/script/Signature.h"

#include <algorithm>

#include "engine/script/Classes.h"

namespace brawl::engine {

Signature::Signature(std::span<const Parameter> parameters, const Type& resultType, bool resultIsReference)
    : result(&Carrier::Of(resultType)), resultIsReference(resultIsReference) {
    auto reserveMemory = [&](const Type& type) {
        uint32_t align = std::max<uint32_t>(type.align, 1);
        uint32_t at = (size + align - 1) / align * align;
        size = at + std::max<uint32_t>(type.size, 8);
        return at;
    };
    resultOffset = reserveMemory(resultIsReference ? TypeOf<uint64_t>() : resultType);
    for (const Parameter& parameter : parameters) {
        const Type& type = parameter.type();
        Argument argument{&Carrier::Of(type), &parameter, 0, false, false};
        argument.inPlace = argument.carrier->IsInPlace(parameter);
        if (argument.inPlace && parameter.isOut)
            throw std::invalid_argument(Joined("scripts can't use a parameter of the type out<", type.name, ">"));
        argument.returned = parameter.isOut || (parameter.isReference && !argument.inPlace);
        if (!argument.inPlace) argument.offset = reserveMemory(type);
        arguments.push_back(argument);
        if (parameter.isOut) continue;
        ++most;
        if (!parameter.makeDefault) fewest = most;
    }
    if (arguments.size() > 16) throw std::length_error("functions for scripts can have at most 16 parameters");
}

int Signature::Fit(lua_State* state, int firstIndex, int count) const {
    if (count < fewest || count > most) return 0;
    int fit = 1, index = firstIndex;
    for (const Argument& argument : arguments) {
        if (argument.parameter->isOut) continue;
        if (index >= firstIndex + count) break;
        bool useDefault = argument.parameter->makeDefault && lua_isnil(state, index);
        int argumentFit = useDefault ? 1 : argument.carrier->Fit(state, index);
        if (argumentFit == 0) return 0;
        fit += argumentFit;
        ++index;
    }
    return fit;
}

void* Signature::ReadInPlace(lua_State* state, int index, const Argument& argument) const {
    if (argument.carrier->way == Carrier::Class) {
        const Type* type = ReadClass(state, index);
        if (type) return const_cast<Type*>(type);
        if (std::optional<std::string> name = stack::ReadText(state, index)) ThrowUnknownClass(*name, true);
        throw ScriptMistake("needs a class or its name, not " + DescribeLuaValue(state, index));
    }
    const Handle* handle = Handle::At(state, index);
    const Type& wanted = *argument.carrier->type;
    void* part = handle && handle->Lives() ? handle->type->CastToBase(handle->self, wanted) : nullptr;
    if (!part) throw ScriptMistake("needs " + argument.carrier->Describe());
    return part;
}

void Signature::Mismatch(lua_State* state, int firstIndex, size_t number) const {
    int given = lua_gettop(state) - firstIndex + 1;
    if (given < fewest || given > most)
        throw ScriptMistake("takes " + std::to_string(fewest) +
                            (most > fewest ? " to " + std::to_string(most) : std::string()) +
                            (most == 1 ? " argument, not " : " arguments, not ") + std::to_string(given));
    int position = 1;
    for (size_t i = 0; i < number; ++i) position += !arguments[i].parameter->isOut;
    throw ArgumentMistake(Joined("argument ", std::to_string(position), " (", arguments[number].parameter->name, ")"),
                          Joined("must be ", arguments[number].carrier->Describe(), ", not ",
                                 DescribeLuaValue(state, firstIndex + position - 1)));
}

}  // namespace brawl::engine
