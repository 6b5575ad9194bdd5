#include "engine/audio/AudioMixer.h"

#include <atomic>
#include <cmath>
#include <stdexcept>

#include "engine/audio/LowPass.h"

namespace brawl::engine {

struct Group {
    std::string name;
    float level = 0;
    std::atomic<float> gain{1}, cutoff{LowPass::kOpen};
    // These fields are only used by the mixing thread.
    float gainNow = 1, cutoffNow = LowPass::kOpen;
    LowPass filter;
};

static Group groups[AudioMixer::kGroups];
static std::atomic<int> count{0};

int AudioMixer::IndexOf(const std::string& name) {
    if (count == 0) groups[count++].name = "master";
    for (int i = 0; i < count; ++i)
        if (groups[i].name == name) return i;
    if (count == kGroups) throw std::runtime_error("no room for the sound group '" + name + "'");
    groups[count].name = name;
    return count++;
}

float AudioMixer::GetLevel(const std::string& group) { return groups[IndexOf(group)].level; }

void AudioMixer::SetLevel(const std::string& group, float decibels) {
    Group& to = groups[IndexOf(group)];
    to.level = decibels;
    to.gain.store(decibels <= kSilent ? 0 : std::pow(10.0f, decibels / 20), std::memory_order_relaxed);
}

float AudioMixer::GetCutoff(const std::string& group) {
    return groups[IndexOf(group)].cutoff.load(std::memory_order_relaxed);
}

void AudioMixer::SetCutoff(const std::string& group, float hertz) {
    groups[IndexOf(group)].cutoff.store(hertz, std::memory_order_relaxed);
}

std::vector<std::string> AudioMixer::get_groups() {
    std::vector<std::string> names;
    for (int i = 0; i < count; ++i) names.push_back(groups[i].name);
    return names;
}

int AudioMixer::get_count() { return count.load(std::memory_order_acquire); }

void AudioMixer::Run(int index, float* stereo, int frames, float rate) {
    Group& group = groups[index];
    group.cutoffNow += (group.cutoff.load(std::memory_order_relaxed) - group.cutoffNow) * 0.35f;
    group.filter.Run(stereo, frames, group.cutoffNow, rate);
    float to = group.gain.load(std::memory_order_relaxed), step = (to - group.gainNow) / frames;
    if (to == 1 && group.gainNow == 1) return;
    for (int i = 0; i < 2 * frames; i += 2) {
        group.gainNow += step;
        stereo[i] *= group.gainNow;
        stereo[i + 1] *= group.gainNow;
    }
    group.gainNow = to;
}

}  // namespace brawl::engine
