#pragma once
#include <chrono>
#include <future>

#include "engine/scene/Application.h"

namespace brawl::engine {

/// Returns whether another thread has finished reading. If the game runs as fast as possible, waits for the thread, so
/// that the result doesn't depend on the speed of the computer.
template <class T>
bool HasFinishedReading(const std::future<T>& reading, std::chrono::milliseconds patience = {}) {
    if (Application::get_options().fast) reading.wait();
    return reading.wait_for(patience) == std::future_status::ready;
}

}  // namespace brawl::engine
