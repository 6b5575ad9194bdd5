#pragma once
#include <atomic>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <new>
#include <thread>
#include <vector>

#include "engine/scene/Object.h"

namespace brawl::engine {

/// Memory that is silent from the start. Of large blocks the system sees to that, page by page when they are first
/// touched: to clear a whole piece of music would cost half a frame.
template <class T>
struct SilentMemory {
    using value_type = T;
    T* allocate(size_t count) {
        if (void* memory = std::calloc(count, sizeof(T))) return static_cast<T*>(memory);
        throw std::bad_alloc();
    }
    void deallocate(T* memory, size_t) { std::free(memory); }
    void construct(T*) {}
    void construct(T* place, const T& value) { *place = value; }
    bool operator==(const SilentMemory&) const = default;
};

/// A sound's samples, mono or with left and right in turn.
struct SoundData {
    int rate = 44100;
    int channels = 1;
    std::vector<int16_t, SilentMemory<int16_t>> samples;
    std::atomic<size_t> missing{0};  ///< frames at the end that are still being decoded

    size_t get_frames() const { return samples.size() / channels; }
    size_t get_ready() const { return get_frames() - missing.load(std::memory_order_acquire); }
};

/// A sound from the content: .wav (whole numbers of 8 to 32 bits, or floats) or .ogg (Vorbis). The latter is decoded
/// when it is first heard, as most sounds of a template never are.
class SCRIPT AudioClip : public Asset {
public:
    void Read(std::string_view bytes) override;
    size_t get_bytes() const override { return packed ? packed->size() : data->samples.size() * sizeof(int16_t); }

    /// In seconds.
    SCRIPT float get_length() const { return length; }
    SCRIPT int get_channels() const { return channels; }
    /// Those who play it keep it; reading the clip again changes only what starts later.
    std::shared_ptr<const SoundData> get_data() const;

private:
    void Decode() const;

    float length = 0;
    int channels = 1;
    mutable std::shared_ptr<const std::string> packed;  // until somebody wants to hear it
    mutable std::shared_ptr<const SoundData> data = std::make_shared<SoundData>();
    mutable std::jthread decoding;
};

}  // namespace brawl::engine
