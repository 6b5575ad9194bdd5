#include "tests/scene/Samples.h"

#include <stdexcept>

namespace brawl::engine::samples {

std::vector<std::string> diary;

static void Note(const Component& who, const char* what) { diary.push_back(who.get_name() + " " + what); }

void Witness::Created() { Note(*this, "Created"); }
void Witness::Enabled() { Note(*this, "Enabled"); }
void Witness::Start() { Note(*this, "Start"); }
void Witness::FixedStep() { Note(*this, "FixedStep"); }
void Witness::Update() { Note(*this, "Update"); }
void Witness::LateUpdate() { Note(*this, "LateUpdate"); }
void Witness::Disabled() { Note(*this, "Disabled"); }
void Witness::Destroyed() { Note(*this, "Destroyed"); }

void Early::Created() { Note(*this, "Created early"); }
void Early::Start() { Note(*this, "Start early"); }
void Early::Update() { Note(*this, "Update early"); }

void Faulty::Update() { throw std::runtime_error("out of tea"); }

void Puppet::Grow() { ++age; }
void Puppet::Rename(const std::string& to) { title = to; }
void Puppet::Follow(Ref<Witness> whom) { friendObject = whom->get_object(); }

}  // namespace brawl::engine::samples
