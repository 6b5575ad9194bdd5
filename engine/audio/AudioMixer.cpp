/*
 * Keeps a table of up to 16 named groups and applies their volume and filter to blocks of sound.
 * The setters only store target values in atomics, so neither thread waits for a lock.
 * `ApplyVolumeAndFilter` picks the targets up with the next block and moves its own `gainNow` and
 * `cutoffNow` towards them. Groups are never removed, so an index stays valid.
 */
#include "engine/audio/AudioMixer.h"

#include <atomic>
#include <cmath>
#include <stdexcept>

#include "engine/audio/LowPass.h"

namespace brawl::engine {

struct Group {
    std::string name;
    float level = 0;  // volume in decibels
    std::atomic<float> gain{1}, cutoff{LowPass::kInactiveCutoff};
    // These fields are only used by the mixing thread.
    float gainNow = 1, cutoffNow = LowPass::kInactiveCutoff;
    LowPass filter;
};

static Group groups[AudioMixer::kGroups];
static std::atomic<int> count{0};

int AudioMixer::FindOrCreateGroup(const std::string& groupName) {
    // The first lookup of any name creates "master", so its index is 0 and 15 slots remain for
    // other groups.
    if (count == 0) groups[count++].name = "master";
    for (int i = 0; i < count; ++i)
        if (groups[i].name == groupName) return i;
    if (count == kGroups)
        throw std::runtime_error("can't create the sound group '" + groupName + "', because there can be at most " +
                                 std::to_string(kGroups));
    groups[count].name = groupName;
    return count++;
}

float AudioMixer::GetVolumeInDecibels(const std::string& groupName) {
    return groups[FindOrCreateGroup(groupName)].level;
}

void AudioMixer::SetVolumeInDecibels(const std::string& groupName, float decibels) {
    Group& group = groups[FindOrCreateGroup(groupName)];
    group.level = decibels;
    // Converts decibels to a factor: 0 gives 1, -20 gives 0.1, and -80 gives exactly 0 instead of
    // 0.0001.
    group.gain.store(decibels <= kSilent ? 0 : std::pow(10.0f, decibels / 20), std::memory_order_relaxed);
}

float AudioMixer::GetLowPassFrequency(const std::string& groupName) {
    return groups[FindOrCreateGroup(groupName)].cutoff.load(std::memory_order_relaxed);
}

void AudioMixer::SetLowPassFrequency(const std::string& groupName, float hertz) {
    groups[FindOrCreateGroup(groupName)].cutoff.store(hertz, std::memory_order_relaxed);
}

std::vector<std::string> AudioMixer::get_groups() {
    std::vector<std::string> names;
    for (int i = 0; i < count; ++i) names.push_back(groups[i].name);
    return names;
}

int AudioMixer::get_count() { return count.load(std::memory_order_acquire); }

void AudioMixer::ApplyVolumeAndFilter(int groupIndex, float* stereoSamples, int frameCount, float sampleRate) {
    Group& group = groups[groupIndex];
    group.cutoffNow += (group.cutoff.load(std::memory_order_relaxed) - group.cutoffNow) * 0.35f;
    group.filter.FilterBlock(stereoSamples, frameCount, group.cutoffNow, sampleRate);
    float targetGain = group.gain.load(std::memory_order_relaxed), gainStep = (targetGain - group.gainNow) / frameCount;
    if (targetGain == 1 && group.gainNow == 1) return;
    for (int i = 0; i < 2 * frameCount; i += 2) {
        group.gainNow += gainStep;
        stereoSamples[i] *= group.gainNow;
        stereoSamples[i + 1] *= group.gainNow;
    }
    // Drops the rounding errors of the added steps. Otherwise `gainNow` might miss 1 by a tiny
    // amount, and the early return above would not apply.
    group.gainNow = targetGain;
}

}  // namespace brawl::engine
