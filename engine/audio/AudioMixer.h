#pragma once
#include <string>
#include <vector>

#include "engine/types/Script.h"

namespace brawl::engine {

/// Controls the volume of groups of sounds, such as music or effects. A group is created when its name is first used.
/// All groups are mixed into the group "master".
class SCRIPT AudioMixer {
public:
    static constexpr int kGroups = 16;     ///< maximum number of groups
    static constexpr float kSilent = -80;  ///< decibels

    /// Returns the volume of a group in decibels. 0 doesn't change the sound, -80 or less is silence.
    SCRIPT static float GetVolumeInDecibels(const std::string& groupName);
    SCRIPT static void SetVolumeInDecibels(const std::string& groupName, float decibels);
    /// Returns the cutoff frequency of the group's low-pass filter in hertz. At 22000, the filter has no effect.
    SCRIPT static float GetLowPassFrequency(const std::string& groupName);
    SCRIPT static void SetLowPassFrequency(const std::string& groupName, float hertz);
    SCRIPT static std::vector<std::string> get_groups();

    /// Returns the index of a group, which is created if necessary. Throws an exception if there are too many groups.
    static int FindOrCreateGroup(const std::string& groupName);

private:
    friend class Audio;
    static int get_count();
    /// Applies the volume and the filter of a group to its sound. Called on the mixing thread.
    static void ApplyVolumeAndFilter(int groupIndex, float* stereoSamples, int frameCount, float sampleRate);
};

}  // namespace brawl::engine
