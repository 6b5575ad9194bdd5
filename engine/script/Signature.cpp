#include "engine/script/Signature.h"

#include <algorithm>

#include "engine/script/Classes.h"

namespace brawl::engine {

Signature::Signature(std::span<const Parameter> parameters, const Type& resultType, bool resultIsReference)
    : result(&ValueConverter::Of(resultType)), resultIsReference(resultIsReference) {
    auto reserveMemory = [&](const Type& type) {
        uint32_t align = std::max<uint32_t>(type.align, 1);
        uint32_t at = (size + align - 1) / align * align;
        size = at + std::max<uint32_t>(type.size, 8);
        return at;
    };
    resultOffset = reserveMemory(resultIsReference ? TypeOf<uint64_t>() : resultType);
    for (const Parameter& parameter : parameters) {
        const Type& type = parameter.type();
        Argument argument{&ValueConverter::Of(type), &parameter, 0, false, false};
        argument.isOriginalObject = argument.converter->IsPassedWithoutCopy(parameter);
        if (argument.isOriginalObject && parameter.isOut)
            throw std::invalid_argument(JoinTexts("scripts can't use a parameter of the type out<", type.name, ">"));
        argument.isReturned = parameter.isOut || (parameter.isReference && !argument.isOriginalObject);
        if (!argument.isOriginalObject) argument.offset = reserveMemory(type);
        arguments.push_back(argument);
        if (parameter.isOut) continue;
        ++maxArguments;
        if (!parameter.makeDefault) minArguments = maxArguments;
    }
    if (arguments.size() > 16) throw std::length_error("functions for scripts can have at most 16 parameters");
}

int Signature::RateArgumentMatch(lua_State* state, int firstIndex, int count) const {
    if (count < minArguments || count > maxArguments) return 0;
    int fit = 1, index = firstIndex;
    for (const Argument& argument : arguments) {
        if (argument.parameter->isOut) continue;
        if (index >= firstIndex + count) break;
        bool useDefault = argument.parameter->makeDefault && lua_isnil(state, index);
        int argumentFit = useDefault ? 1 : argument.converter->RateValueMatch(state, index);
        if (argumentFit == 0) return 0;
        fit += argumentFit;
        ++index;
    }
    return fit;
}

void* Signature::ReadObjectWithoutCopy(lua_State* state, int index, const Argument& argument) const {
    if (argument.converter->conversion == ValueConverter::Class) {
        const Type* type = ReadClass(state, index);
        if (type) return const_cast<Type*>(type);
        if (std::optional<std::string> name = stack::ReadText(state, index)) ThrowUnknownClass(*name, true);
        throw ScriptCallError("needs a class or its name, not " + DescribeLuaValue(state, index));
    }
    const ObjectHandle* handle = ObjectHandle::FromStack(state, index);
    const Type& wanted = *argument.converter->type;
    void* part = handle && handle->IsAlive() ? handle->type->CastToBase(handle->address, wanted) : nullptr;
    if (!part) throw ScriptCallError("needs " + argument.converter->DescribeExpectedValue());
    return part;
}

void Signature::ThrowMismatch(lua_State* state, int firstIndex, size_t number) const {
    int given = lua_gettop(state) - firstIndex + 1;
    if (given < minArguments || given > maxArguments)
        throw ScriptCallError("takes " + std::to_string(minArguments) +
                              (maxArguments > minArguments ? " to " + std::to_string(maxArguments) : std::string()) +
                              (maxArguments == 1 ? " argument, not " : " arguments, not ") + std::to_string(given));
    int position = 1;
    for (size_t i = 0; i < number; ++i) position += !arguments[i].parameter->isOut;
    throw ScriptArgumentError(
        JoinTexts("argument ", std::to_string(position), " (", arguments[number].parameter->name, ")"),
        JoinTexts("must be ", arguments[number].converter->DescribeExpectedValue(), ", not ",
                  DescribeLuaValue(state, firstIndex + position - 1)));
}

}  // namespace brawl::engine
