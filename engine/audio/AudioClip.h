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

/// An allocator for samples whose memory contains zeros, which means silence. For large blocks, the operating system
/// clears each memory page when it is first used. Clearing a whole piece of music at once would take half a frame.
template <class T>
struct ZeroedAllocator {
    using value_type = T;
    T* allocate(size_t count) {
        if (void* memory = std::calloc(count, sizeof(T))) return static_cast<T*>(memory);
        throw std::bad_alloc();
    }
    void deallocate(T* memory, size_t) { std::free(memory); }
    void construct(T*) {}  // does nothing, because the memory already contains a zero
    void construct(T* place, const T& value) { *place = value; }
    bool operator==(const ZeroedAllocator&) const = default;
};

/// The decoded samples of a sound. Stereo sounds contain alternating samples for left and right.
struct SoundData {
    int rate = 44100;
    int channels = 1;
    std::vector<int16_t, ZeroedAllocator<int16_t>> samples;
    std::atomic<size_t> missingFrames{0};  ///< number of frames at the end that aren't decoded yet

    size_t get_frameCount() const { return samples.size() / channels; }
    size_t get_decodedFrames() const { return get_frameCount() - missingFrames.load(std::memory_order_acquire); }
};

/// A sound from the content. The file can be a .wav file (integers of 8 to 32 bits, or floats) or an .ogg file
/// (Vorbis). An .ogg file is decoded when it is first played, because most of the loaded sounds are never played.
class SCRIPT AudioClip : public Asset {
public:
    void Read(std::string_view bytes) override;
    size_t get_bytes() const override {
        return encodedFile ? encodedFile->size() : data->samples.size() * sizeof(int16_t);
    }

    /// Returns the length in seconds.
    SCRIPT float get_length() const { return length; }
    SCRIPT int get_channels() const { return channels; }
    /// Returns the samples, and decodes them if necessary. If the clip is loaded again, sounds that are already playing
    /// keep their old samples.
    std::shared_ptr<const SoundData> get_data() const;

private:
    void StartDecoding() const;

    float length = 0;
    int channels = 1;
    mutable std::shared_ptr<const std::string> encodedFile;  // content of the .ogg file until it is decoded, then null
    mutable std::shared_ptr<const SoundData> data = std::make_shared<SoundData>();
    mutable std::jthread decoding;
};

}  // namespace brawl::engine
