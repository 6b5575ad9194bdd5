/*
 * Implements components that record what the engine calls, so that tests can compare the order of
 * callbacks with a list. The entries go to the global `callbackLog`, which tests must clear
 * between their checks. SlowDrawing counts game frames in Update, and AfterRender turns the count
 * into one entry per picture.
 */
#include "tests/scene/Samples.h"

#include <chrono>
#include <stdexcept>
#include <thread>
#include <utility>

#include "engine/scene/Application.h"

namespace brawl::engine::samples {

std::vector<std::string> callbackLog;

// Entries have the form "a Update": the name of the component's object, then the callback.
static void LogCallback(const Component& component, const char* callback) {
    callbackLog.push_back(component.get_name() + " " + callback);
}

void CallbackLogger::Created() { LogCallback(*this, "Created"); }
void CallbackLogger::Enabled() { LogCallback(*this, "Enabled"); }
void CallbackLogger::Start() { LogCallback(*this, "Start"); }
void CallbackLogger::FixedStep() { LogCallback(*this, "FixedStep"); }
void CallbackLogger::Update() { LogCallback(*this, "Update"); }
void CallbackLogger::LateUpdate() { LogCallback(*this, "LateUpdate"); }
void CallbackLogger::Disabled() { LogCallback(*this, "Disabled"); }
void CallbackLogger::Destroyed() { LogCallback(*this, "Destroyed"); }

void EarlyComponent::Created() { LogCallback(*this, "Created early"); }
void EarlyComponent::Start() { LogCallback(*this, "Start early"); }
void EarlyComponent::Update() { LogCallback(*this, "Update early"); }

void ThrowingComponent::Update() { throw std::runtime_error("out of tea"); }

std::vector<int> SlowDrawing::framesPerPicture;

void SlowDrawing::Update() { ++frames; }

void SlowDrawing::AfterRender() {
    // Resets the count while storing it, so each entry covers just the frames since the previous
    // picture. The list is static and can be read after the application has ended.
    framesPerPicture.push_back(std::exchange(frames, 0));
    std::this_thread::sleep_for(std::chrono::milliseconds(150));
    if (framesPerPicture.size() == 4) Application::Quit();
}

void Puppet::IncreaseAge() { ++age; }
void Puppet::SetTitle(const std::string& newTitle) { title = newTitle; }
void Puppet::SetFriendObject(Ref<CallbackLogger> componentOfFriend) { friendObject = componentOfFriend->get_object(); }

}  // namespace brawl::engine::samples
