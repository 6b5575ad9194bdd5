#pragma once

namespace brawl::HotPatch {

/// Lua code that runs before the code of a patch module. It defines the functions for classes, annotations and the log.
extern const char* const kModulePrelude;

}  // namespace brawl::HotPatch
