#include "engine/scene/Application.h"

// Gives way to the real one once the main loop has it.
namespace brawl::engine {
__attribute__((weak)) void Application::Quit(int) {}
}  // namespace brawl::engine
