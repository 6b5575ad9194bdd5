/*
 * Wraps two accessors of common::Team: each finds the next definition of its own symbol with
 * dlsym, calls it, and swaps or decorates the value while replaceTeamAccessors is true.
 */
#include "tests/lobby/Replacements.h"

#include <dlfcn.h>

#include "common/common.pb.h"

bool replaceTeamAccessors = false;

namespace {

// Function must match the symbol's real signature, because the cast checks nothing.
template <class Function>
Function FindOriginalFunction(const char* symbol) {
    return reinterpret_cast<Function>(dlsym(RTLD_NEXT, symbol));
}

}  // namespace

namespace common {

const std::string& Team::teamid() const {
    static const std::string kReplaced = "replaced";
    static auto original =
        FindOriginalFunction<const std::string& (*)(const Team*)>("_ZNK6common4Team6teamidB5cxx11Ev");
    return replaceTeamAccessors ? kReplaced : original(this);
}

void Team::set_gameid(std::string value) {
    using Setter = void (*)(Team*, std::string);
    static auto original = FindOriginalFunction<Setter>(
        "_ZN6common4Team10set_gameidENSt7__cxx1112basic_stringIcSt11char_traitsIcESaIcEEE");
    original(this, replaceTeamAccessors ? "<" + value + ">" : value);
}

}  // namespace common
