#pragma once

namespace brawl::engine {

/// Lua code that prepares each new Lua environment.
extern const char* const kPreludeScript;

}  // namespace brawl::engine
