#include "engine/audio/AudioClip.h"

#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

namespace brawl::engine {
namespace {

template <class T>
T Take(std::string_view& bytes) {
    if (bytes.size() < sizeof(T)) throw std::runtime_error("the sound file ends too early");
    T value;
    std::memcpy(&value, bytes.data(), sizeof(T));
    bytes.remove_prefix(sizeof(T));
    return value;
}

struct WavFormat {
    uint16_t coding = 0, channels = 0;
    uint32_t rate = 0;
    uint16_t bits = 0;
};

constexpr uint16_t kWhole = 1, kFloat = 3, kExtended = 0xfffe;

WavFormat ReadFormat(std::string_view chunk) {
    WavFormat format;
    format.coding = Take<uint16_t>(chunk);
    format.channels = Take<uint16_t>(chunk);
    format.rate = Take<uint32_t>(chunk);
    Take<uint32_t>(chunk);  // bytes per second
    Take<uint16_t>(chunk);  // bytes per frame
    format.bits = Take<uint16_t>(chunk);
    if (format.coding == kExtended) {
        chunk.remove_prefix(std::min<size_t>(chunk.size(), 8));
        format.coding = Take<uint16_t>(chunk);
    }
    return format;
}

std::vector<int16_t> ReadSamples(const WavFormat& format, std::string_view chunk) {
    size_t size = format.bits / 8;
    std::vector<int16_t> samples(chunk.size() / size / format.channels * format.channels);
    for (int16_t& sample : samples) {
        if (format.coding == kFloat) {
            float value = Take<float>(chunk);
            sample = static_cast<int16_t>(std::lround(std::clamp(value, -1.0f, 1.0f) * 32767));
        } else if (size == 1) {
            sample = static_cast<int16_t>((Take<uint8_t>(chunk) - 128) * 256);
        } else {
            chunk.remove_prefix(size - 2);  // the upper two bytes come last
            sample = Take<int16_t>(chunk);
        }
    }
    return samples;
}

SoundData ReadWav(std::string_view bytes) {
    bytes.remove_prefix(12);
    WavFormat format;
    while (bytes.size() >= 8) {
        std::string_view name = bytes.substr(0, 4);
        bytes.remove_prefix(4);
        size_t size = Take<uint32_t>(bytes);
        std::string_view chunk = bytes.substr(0, size);
        if (name == "fmt ") format = ReadFormat(chunk);
        if (name == "data") {
            bool known = (format.coding == kWhole && format.bits >= 8 && format.bits <= 32 && format.bits % 8 == 0) ||
                         (format.coding == kFloat && format.bits == 32);
            if (!known || format.channels < 1 || format.channels > 2 || format.rate == 0)
                throw std::runtime_error("a .wav of this kind can't be played");
            return {static_cast<int>(format.rate), format.channels, ReadSamples(format, chunk)};
        }
        bytes.remove_prefix(std::min(bytes.size(), size + size % 2));
    }
    throw std::runtime_error("the .wav holds no sound");
}

/// The bytes as the decoder reads them.
struct Stream {
    std::string_view bytes;
    size_t at = 0;

    static size_t Read(void* to, size_t size, size_t count, void* self) {
        auto& stream = *static_cast<Stream*>(self);
        count = std::min(count, (stream.bytes.size() - stream.at) / size);
        std::memcpy(to, stream.bytes.data() + stream.at, size * count);
        stream.at += size * count;
        return count;
    }
    static int Seek(void* self, ogg_int64_t offset, int from) {
        auto& stream = *static_cast<Stream*>(self);
        ogg_int64_t start = from == SEEK_CUR ? stream.at : from == SEEK_END ? stream.bytes.size() : 0;
        if (start + offset < 0 || start + offset > static_cast<ogg_int64_t>(stream.bytes.size())) return -1;
        stream.at = start + offset;
        return 0;
    }
    static long Tell(void* self) { return static_cast<long>(static_cast<Stream*>(self)->at); }
};

SoundData ReadOgg(std::string_view bytes) {
    Stream stream{bytes};
    OggVorbis_File file;
    if (ov_open_callbacks(&stream, &file, nullptr, 0, {Stream::Read, Stream::Seek, nullptr, Stream::Tell}) != 0)
        throw std::runtime_error("the .ogg is damaged or no Vorbis sound");
    std::unique_ptr<OggVorbis_File, int (*)(OggVorbis_File*)> guard(&file, ov_clear);

    const vorbis_info* info = ov_info(&file, -1);
    if (info->channels > 2) throw std::runtime_error("the .ogg has more than two channels");
    SoundData data{static_cast<int>(info->rate), info->channels, {}};
    data.samples.reserve(std::max<ogg_int64_t>(ov_pcm_total(&file, -1), 0) * info->channels);
    char block[4096];
    int section;
    while (long count = ov_read(&file, block, sizeof block, 0, sizeof(int16_t), 1, &section)) {
        if (count < 0) throw std::runtime_error("the .ogg is damaged");
        auto* samples = reinterpret_cast<const int16_t*>(block);
        data.samples.insert(data.samples.end(), samples, samples + count / sizeof(int16_t));
    }
    return data;
}

}  // namespace

void AudioClip::Read(std::string_view bytes) {
    bool wav = bytes.substr(0, 4) == "RIFF" && bytes.substr(8, 4) == "WAVE";
    data = std::make_shared<const SoundData>(wav ? ReadWav(bytes) : ReadOgg(bytes));
}

}  // namespace brawl::engine
