/*
 * Turns WAV and Ogg Vorbis files into 16-bit samples. WAV files are converted while loading. Ogg
 * files are only opened to get their length and channels, and their bytes are kept until the
 * samples are first requested. Then the beginning is decoded at once, and the rest on a thread
 * that writes into the same SoundData while it may be playing. The number of missing frames tells
 * readers how many samples are ready, so it may only shrink after the samples are written.
 */
#include "engine/audio/AudioClip.h"

#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

#include "engine/console/Log.h"

namespace brawl::engine {
namespace {

// Removes the number from the front of the caller's view. The bytes are copied because they may be
// unaligned. The processor must be little-endian, like the numbers in WAV files.
template <class T>
T ReadNumber(std::string_view& bytes) {
    if (bytes.size() < sizeof(T)) throw std::runtime_error("the sound file is incomplete");
    T value;
    std::memcpy(&value, bytes.data(), sizeof(T));
    bytes.remove_prefix(sizeof(T));
    return value;
}

// The zeros match no supported coding, so a "data" chunk without an earlier "fmt " chunk is
// rejected.
struct WavFormat {
    uint16_t coding = 0, channels = 0;
    uint32_t rate = 0;
    uint16_t bits = 0;
};

constexpr uint16_t kIntegerCoding = 1, kFloatCoding = 3, kExtendedCoding = 0xfffe;

WavFormat ReadFormat(std::string_view chunk) {
    WavFormat format;
    format.coding = ReadNumber<uint16_t>(chunk);
    format.channels = ReadNumber<uint16_t>(chunk);
    format.rate = ReadNumber<uint32_t>(chunk);
    ReadNumber<uint32_t>(chunk);  // bytes per second
    ReadNumber<uint16_t>(chunk);  // bytes per frame
    format.bits = ReadNumber<uint16_t>(chunk);
    if (format.coding == kExtendedCoding) {
        // Skips the size of the extension, the valid bits and the channel mask. The real coding is
        // in the next two bytes.
        chunk.remove_prefix(std::min<size_t>(chunk.size(), 8));
        format.coding = ReadNumber<uint16_t>(chunk);
    }
    return format;
}

decltype(SoundData::samples) ReadSamples(const WavFormat& format, std::string_view chunk) {
    size_t size = format.bits / 8;
    // Rounds down to whole frames: 10 bytes of 16-bit stereo give 4 samples, and the last 2 bytes
    // are ignored. ReadWav has checked the format, so there is no division by zero.
    decltype(SoundData::samples) samples(chunk.size() / size / format.channels * format.channels);
    for (int16_t& sample : samples) {
        if (format.coding == kFloatCoding) {
            float value = ReadNumber<float>(chunk);
            sample = static_cast<int16_t>(std::lround(std::clamp(value, -1.0f, 1.0f) * 32767));
        } else if (size == 1) {
            // 8-bit samples are unsigned, with silence at 128: 0 becomes -32768, and 255 becomes
            // 32512.
            sample = static_cast<int16_t>((ReadNumber<uint8_t>(chunk) - 128) * 256);
        } else {
            chunk.remove_prefix(size - 2);  // use only the two most significant bytes, which come last
            sample = ReadNumber<int16_t>(chunk);
        }
    }
    return samples;
}

std::shared_ptr<SoundData> ReadWav(std::string_view bytes) {
    bytes.remove_prefix(12);
    WavFormat format;
    while (bytes.size() >= 8) {
        std::string_view name = bytes.substr(0, 4);
        bytes.remove_prefix(4);
        size_t size = ReadNumber<uint32_t>(bytes);
        // The chunk is cut off at the end of the file, so an incomplete file is played as far as
        // it goes.
        std::string_view chunk = bytes.substr(0, size);
        if (name == "fmt ") format = ReadFormat(chunk);
        if (name == "data") {
            bool isSupported =
                (format.coding == kIntegerCoding && format.bits >= 8 && format.bits <= 32 && format.bits % 8 == 0) ||
                (format.coding == kFloatCoding && format.bits == 32);
            if (!isSupported || format.channels < 1 || format.channels > 2 || format.rate == 0)
                throw std::runtime_error("can't play this kind of WAV file; save it as 16-bit PCM, mono or stereo");
            auto data = std::make_shared<SoundData>();
            data->rate = static_cast<int>(format.rate);
            data->channels = format.channels;
            data->samples = ReadSamples(format, chunk);
            return data;
        }
        // Chunks are padded to an even size, so after 5 bytes of content, 6 are skipped.
        bytes.remove_prefix(std::min(bytes.size(), size + size % 2));
    }
    throw std::runtime_error("the WAV file contains no sound");
}

class OggFile {
public:
    explicit OggFile(std::shared_ptr<const std::string> from) : bytes(std::move(from)) {
        if (ov_open_callbacks(this, &file, nullptr, 0, {Read, Seek, nullptr, Tell}) != 0)
            throw std::runtime_error("this is neither a WAV file nor an Ogg Vorbis file");
    }
    ~OggFile() { ov_clear(&file); }
    // The Vorbis library keeps the address of this object for its callbacks, so the object must
    // stay where it is.
    OggFile(const OggFile&) = delete;
    OggFile& operator=(const OggFile&) = delete;

    int get_rate() { return static_cast<int>(ov_info(&file, -1)->rate); }
    int get_channels() { return ov_info(&file, -1)->channels; }
    size_t get_frames() { return static_cast<size_t>(std::max<ogg_int64_t>(ov_pcm_total(&file, -1), 0)); }

    /// Decodes at least this number of frames, or all that are missing.
    void Decode(SoundData& data, size_t frames) {
        size_t frame = data.get_decodedFrames(), end = frame + std::min(frames, data.missingFrames.load());
        while (frame < end) {
            int16_t* target = data.samples.data() + frame * data.channels;
            size_t maxBytes =
                std::min<size_t>((data.get_frameCount() - frame) * data.channels * sizeof(int16_t), 1 << 16);
            int section;
            long byteCount = ov_read(&file, reinterpret_cast<char*>(target), static_cast<int>(maxBytes), 0,
                                     sizeof(int16_t), 1, &section);
            if (byteCount <= 0) {  // the rest of the sound stays silent
                // This also ends the loop of the decoding thread, which would otherwise try again.
                data.missingFrames = 0;
                throw std::runtime_error("the Ogg file is damaged; the rest of the sound is silent");
            }
            frame += byteCount / sizeof(int16_t) / data.channels;
            // A thread that reads this number with acquire also sees the samples that were written
            // before it.
            data.missingFrames.store(data.get_frameCount() - frame, std::memory_order_release);
        }
    }

private:
    static size_t Read(void* to, size_t size, size_t count, void* self) {
        // The names are bound in the order in which the members are declared below, so both must
        // change together.
        auto& [bytes, position, file] = *static_cast<OggFile*>(self);
        count = std::min(count, (bytes->size() - position) / size);
        std::memcpy(to, bytes->data() + position, size * count);
        position += size * count;
        return count;
    }
    static int Seek(void* self, ogg_int64_t offset, int from) {
        auto& [bytes, position, file] = *static_cast<OggFile*>(self);
        ogg_int64_t start = from == SEEK_CUR ? position : from == SEEK_END ? bytes->size() : 0;
        if (start + offset < 0 || start + offset > static_cast<ogg_int64_t>(bytes->size())) return -1;
        position = start + offset;
        return 0;
    }
    static long Tell(void* self) { return static_cast<long>(static_cast<OggFile*>(self)->position); }

    std::shared_ptr<const std::string> bytes;
    size_t position = 0;
    OggVorbis_File file;
};

}  // namespace

void AudioClip::Read(std::string_view bytes) {
    // The new content is built in local variables, so a file that can't be read leaves the clip
    // unchanged. On success, exactly one of the two pointers is set.
    std::shared_ptr<const std::string> newEncodedFile;
    std::shared_ptr<const SoundData> newData;
    if (bytes.substr(0, 4) == "RIFF" && bytes.substr(8, 4) == "WAVE") {
        newData = ReadWav(bytes);
        channels = newData->channels;
        length = static_cast<float>(newData->get_frameCount()) / static_cast<float>(newData->rate);
    } else {
        newEncodedFile = std::make_shared<const std::string>(bytes);
        OggFile file(newEncodedFile);
        if (file.get_channels() > 2)
            throw std::runtime_error("the Ogg file has more than two channels; save it as mono or stereo");
        channels = file.get_channels();
        length = static_cast<float>(file.get_frames()) / static_cast<float>(file.get_rate());
    }
    encodedFile = std::move(newEncodedFile);
    data = std::move(newData);
}

std::shared_ptr<const SoundData> AudioClip::get_data() const {
    if (encodedFile) StartDecoding();
    return data;
}

/// Decodes the first quarter of a second immediately, and the rest on another thread while the sound is already
/// playing. Decoding takes about a millisecond for each second of sound, and a fight may begin with a dozen new sounds
/// in one frame.
void AudioClip::StartDecoding() const {
    constexpr int kFramesPerStep = 44100 / 4;
    // Empties `encodedFile`, so that decoding starts only once for each loaded file. From now on,
    // `file` keeps the bytes alive.
    auto file = std::make_shared<OggFile>(std::exchange(encodedFile, nullptr));
    auto sound = std::make_shared<SoundData>();
    data = sound;
    sound->rate = file->get_rate();
    sound->channels = file->get_channels();
    sound->samples.resize(file->get_frames() * sound->channels);
    // Must be set before decoding, because Decode derives its position from it. Of 44100 frames,
    // at most 33075 are missing after the first step.
    sound->missingFrames = file->get_frames();
    // Holds copies and shared pointers instead of the clip itself. Exceptions are caught here,
    // because one that leaves a thread ends the program.
    auto decode = [=, name = get_name()](size_t frames) {
        try {
            file->Decode(*sound, frames);
        } catch (const std::exception& problem) {
            Log::Error("{}: {}", name, problem.what());
        }
    };
    decode(kFramesPerStep);
    if (sound->missingFrames == 0) return;
    // The stop request is checked between steps, so destroying the clip waits for the current step
    // but not for the whole sound.
    decoding = std::jthread([=](const std::stop_token& stop) {
        while (sound->missingFrames > 0 && !stop.stop_requested()) decode(kFramesPerStep);
    });
}

}  // namespace brawl::engine
