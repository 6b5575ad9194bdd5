#pragma once
#include <memory>
#include <span>
#include <vector>

#include "engine/script/ValueConverter.h"

namespace brawl::engine {

/// Thrown if a script passes an argument of the wrong type.
class ScriptArgumentError : public ScriptCallError {
public:
    ScriptArgumentError(const std::string& argument, const std::string& expectation)
        : ScriptCallError(argument + " " + expectation), expectation(expectation) {}
    const std::string expectation;  ///< for example "must be a number, not a table"
};

/// The parameters and the result type of a C++ function that scripts can call. Everything that doesn't depend on the
/// arguments is calculated once, so that calls are fast.
class Signature {
public:
    Signature(std::span<const Parameter> parameters, const Type& resultType, bool resultIsReference);

    /// Rates how well the script's arguments fit the parameters. The arguments are `count` values on the Lua stack,
    /// beginning at `firstIndex`. Returns 0 if they don't fit.
    int RateArgumentMatch(lua_State* state, int firstIndex, int count) const;
    /// Converts the script's arguments, which begin at stack index `firstIndex`, and runs `call(arguments, result)`.
    /// Then pushes the result and the parameters that the function may have changed, and returns their number. If the
    /// result is a reference to a part of `owner`, scripts get that part instead of a copy.
    template <class Call>
    int Run(lua_State* state, int firstIndex, const ObjectHandle* owner, const Call& call) const;

private:
    struct Argument {
        const ValueConverter* converter;
        const Parameter* parameter;
        uint32_t offset;        // offset in the memory for the call
        bool isOriginalObject;  // the function gets the script's own object, not a copy
        bool isReturned;        // the script gets the changed value as an additional result
    };
    class CallMemory;

    void* ReadObjectWithoutCopy(lua_State* state, int index, const Argument& argument) const;
    [[noreturn]] void ThrowMismatch(lua_State* state, int firstIndex, size_t number) const;

    std::vector<Argument> arguments;
    const ValueConverter* result;
    bool resultIsReference;
    uint32_t resultOffset = 0, size = 0;
    int minArguments = 0, maxArguments = 0;  // number of arguments that a script may pass
};

/// Memory for the arguments and the result of one call. The destructor destroys those that were created.
class Signature::CallMemory {
public:
    explicit CallMemory(const Signature& signature) : signature(signature) {
        if (signature.size > sizeof small) large.reset(new char[signature.size]);
        memory = large ? large.get() : small;
    }
    ~CallMemory() {
        for (size_t i = 0; i < constructedCount; ++i) {
            const Argument& argument = signature.arguments[i];
            if (!argument.converter->isTrivial && !argument.isOriginalObject)
                argument.converter->type->destruct(GetAddress(argument.offset));
        }
        if (hasResult && !signature.result->isTrivial && !signature.resultIsReference)
            signature.result->type->destruct(GetAddress(signature.resultOffset));
    }
    CallMemory(const CallMemory&) = delete;
    char* GetAddress(uint32_t offset) { return memory + offset; }

    size_t constructedCount = 0;
    bool hasResult = false;

private:
    const Signature& signature;
    char* memory;
    std::unique_ptr<char[]> large;
    alignas(16) char small[256];
};

template <class Call>
int Signature::Run(lua_State* state, int firstIndex, const ObjectHandle* owner, const Call& call) const {
    CallMemory frame(*this);
    void* values[17];  // the constructor refuses functions with more than 16 parameters
    int index = firstIndex, top = lua_gettop(state);
    lua_checkstack(state, 24);
    for (size_t i = 0; i < arguments.size(); ++i) {
        const Argument& argument = arguments[i];
        void* at = values[i] = frame.GetAddress(argument.offset);
        const Type& type = *argument.converter->type;
        if (argument.parameter->isOut) {
            type.construct(at);
            frame.constructedCount = i + 1;
            continue;
        }
        int given = index++;
        if (argument.isOriginalObject) {
            values[i] = ReadObjectWithoutCopy(state, given, argument);
            frame.constructedCount = i + 1;
        } else if (argument.parameter->makeDefault && (given > top || lua_isnil(state, given))) {
            argument.parameter->makeDefault(at);
            frame.constructedCount = i + 1;
        } else {
            if (given > top) ThrowMismatch(state, firstIndex, i);
            if (!argument.converter->isTrivial) type.construct(at);
            frame.constructedCount = i + 1;
            if (!argument.converter->Read(state, given, at)) ThrowMismatch(state, firstIndex, i);
        }
    }
    if (index <= top) ThrowMismatch(state, firstIndex, arguments.size());

    char* resultMemory = frame.GetAddress(resultOffset);
    call(values, resultMemory);
    if (result->conversion != ValueConverter::Nothing) {
        frame.hasResult = true;
        if (resultIsReference)
            result->Push(state, *reinterpret_cast<void**>(resultMemory), owner);
        else
            result->Push(state, resultMemory);
    }
    for (size_t i = 0; i < arguments.size(); ++i)
        if (arguments[i].isReturned) arguments[i].converter->Push(state, values[i]);
    return lua_gettop(state) - top;
}

}  // namespace brawl::engine
