#pragma once

namespace brawl::engine {

extern const char* const kPreludeScript;

}  // namespace brawl::engine
