#pragma once

namespace brawl::HotPatch {

/// Runs in a patch module's environment before the module: classes, annotations, the log.
extern const char* const kModulePrelude;

}  // namespace brawl::HotPatch
