#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/scene/Object.h"

namespace brawl::engine {

/// A sound's samples, mono or with left and right in turn.
struct SoundData {
    int rate = 44100;
    int channels = 1;
    std::vector<int16_t> samples;

    size_t get_frames() const { return samples.size() / channels; }
};

/// A sound from the content: .wav (whole numbers of 8 to 32 bits, or floats) or .ogg (Vorbis).
class SCRIPT AudioClip : public Asset {
public:
    void Read(std::string_view bytes) override;
    size_t get_bytes() const override { return data->samples.size() * sizeof(int16_t); }

    /// In seconds.
    SCRIPT float get_length() const { return static_cast<float>(data->get_frames()) / data->rate; }
    SCRIPT int get_channels() const { return data->channels; }
    /// Those who play it keep it; reading the clip again changes only what starts later.
    std::shared_ptr<const SoundData> get_data() const { return data; }

private:
    std::shared_ptr<const SoundData> data = std::make_shared<SoundData>();
};

}  // namespace brawl::engine
