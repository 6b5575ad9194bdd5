#include "tests/scene/Samples.h"

#include <stdexcept>

namespace brawl::engine::samples {

std::vector<std::string> callbackLog;

static void AddToLog(const Component& component, const char* callback) {
    callbackLog.push_back(component.get_name() + " " + callback);
}

void CallbackLogger::Created() { AddToLog(*this, "Created"); }
void CallbackLogger::Enabled() { AddToLog(*this, "Enabled"); }
void CallbackLogger::Start() { AddToLog(*this, "Start"); }
void CallbackLogger::FixedStep() { AddToLog(*this, "FixedStep"); }
void CallbackLogger::Update() { AddToLog(*this, "Update"); }
void CallbackLogger::LateUpdate() { AddToLog(*this, "LateUpdate"); }
void CallbackLogger::Disabled() { AddToLog(*this, "Disabled"); }
void CallbackLogger::Destroyed() { AddToLog(*this, "Destroyed"); }

void EarlyComponent::Created() { AddToLog(*this, "Created early"); }
void EarlyComponent::Start() { AddToLog(*this, "Start early"); }
void EarlyComponent::Update() { AddToLog(*this, "Update early"); }

void ThrowingComponent::Update() { throw std::runtime_error("out of tea"); }

void Puppet::IncreaseAge() { ++age; }
void Puppet::SetTitle(const std::string& newTitle) { title = newTitle; }
void Puppet::SetFriend(Ref<CallbackLogger> component) { friendObject = component->get_object(); }

}  // namespace brawl::engine::samples
