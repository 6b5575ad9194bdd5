#pragma once
#include <string>
#include <vector>

#include "engine/types/Script.h"

namespace brawl::engine {

/// The groups in which sounds are turned up and down together. A group exists as soon as somebody names it; all of them
/// run into "master".
class SCRIPT AudioMixer {
public:
    static constexpr int kGroups = 16;
    static constexpr float kSilent = -80;

    /// In decibels: 0 leaves the sound as it is, -80 and less is silence.
    SCRIPT static float GetLevel(const std::string& group);
    SCRIPT static void SetLevel(const std::string& group, float decibels);
    /// Takes away what lies above so many hertz; 22000 takes nothing away.
    SCRIPT static float GetCutoff(const std::string& group);
    SCRIPT static void SetCutoff(const std::string& group, float hertz);
    SCRIPT static std::vector<std::string> get_groups();

    /// Throws when there are too many groups.
    static int IndexOf(const std::string& group);

private:
    friend class Audio;
    static int get_count();
    /// Turns what a group plays up or down, on the mixing thread.
    static void Run(int group, float* stereo, int frames, float rate);
};

}  // namespace brawl::engine
