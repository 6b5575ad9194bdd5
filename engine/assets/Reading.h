#pragma once
#include <chrono>
#include <future>

#include "engine/scene/Application.h"

namespace brawl::engine {

/// Whether a read beside the game has ended. A run as fast as the machine can waits for it instead: its frames last no
/// time, and must be the same ones in every run.
template <class T>
bool HasEnded(const std::future<T>& reading, std::chrono::milliseconds patience = {}) {
    if (Application::get_options().fast) reading.wait();
    return reading.wait_for(patience) == std::future_status::ready;
}

}  // namespace brawl::engine
