/*
 * Checks how AudioClip::Read turns the bytes of WAV and Ogg Vorbis files into 16-bit samples, and
 * which errors it throws for input that it can't use. The WAV files are built in memory:
 * CreateWavFile joins chunks from CreateWavChunk, and ToBytes supplies the raw numbers in them.
 * The Ogg test reads a file from the test data folder instead.
 */
#include "engine/audio/AudioClip.h"

#include <gmock/gmock.h>

#include <cstring>
#include <fstream>
#include <sstream>

namespace brawl::engine {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::HasSubstr;
using testing::ThrowsMessage;

// Appends the memory of the values in argument order, without padding. The type of an argument
// decides its size, so callers must cast literals: uint32_t(0) gives four bytes. The byte order is
// that of the machine, and WAV needs little-endian.
template <class... T>
std::string ToBytes(T... values) {
    std::string bytes;
    (bytes.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
    return bytes;
}

// RIFF chunks start at even offsets. Data of odd length gets a zero byte that the size doesn't
// count: "odd" is stored with size 3 but takes 4 bytes.
std::string CreateWavChunk(const std::string& name, const std::string& bytes) {
    return name + ToBytes(static_cast<uint32_t>(bytes.size())) + bytes + (bytes.size() % 2 ? std::string(1, '\0') : "");
}

std::string CreateWavFile(uint16_t formatCode, uint16_t channels, uint16_t bits, const std::string& data) {
    uint16_t frame = channels * bits / 8;
    std::string format = ToBytes(formatCode, channels, uint32_t(22050), uint32_t(22050 * frame), frame, bits);
    // The RIFF size stays 0, so the reader must not depend on it. The LIST chunk makes the reader
    // skip a chunk that it doesn't need, including the padding byte.
    return "RIFF" + ToBytes(uint32_t(0)) + "WAVE" + CreateWavChunk("fmt ", format) + CreateWavChunk("LIST", "odd") +
           CreateWavChunk("data", data);
}

TEST(AudioClipTest, ReadsAllSupportedWavFormats) {
    struct Case {
        const char* name;
        std::string bytes;
        int channels;
        std::vector<int16_t> samples;
    };
    // 8-bit samples are unsigned with silence at 128, so 255 becomes (255 - 128) * 256 = 32512.
    // 24-bit samples keep their upper 16 bits: ff 34 12 becomes 0x1234. Floats are limited to
    // -1..1 before scaling, so -7 becomes -32767. The third sample of the last case has no partner
    // and is dropped.
    const Case cases[] = {
        {"8 bits", CreateWavFile(1, 1, 8, ToBytes(uint8_t(128), uint8_t(255), uint8_t(0))), 1, {0, 32512, -32768}},
        {"16 bits stereo",
         CreateWavFile(1, 2, 16, ToBytes(int16_t(1), int16_t(-2), int16_t(300), int16_t(-32768))),
         2,
         {1, -2, 300, -32768}},
        {"24 bits", CreateWavFile(1, 1, 24, std::string("\xff\x34\x12\x00\x00\x80", 6)), 1, {0x1234, -32768}},
        {"float, too loud", CreateWavFile(3, 1, 32, ToBytes(0.5f, -7.0f)), 1, {16384, -32767}},
        {"half a frame at the end", CreateWavFile(1, 2, 16, ToBytes(int16_t(1), int16_t(2), int16_t(3))), 2, {1, 2}},
    };
    for (const Case& c : cases) {
        AudioClip clip;
        clip.Read(c.bytes);
        EXPECT_THAT(clip.get_data()->samples, ElementsAreArray(c.samples)) << c.name;
        EXPECT_EQ(clip.get_channels(), c.channels) << c.name;
        EXPECT_FLOAT_EQ(clip.get_length(), c.samples.size() / c.channels / 22050.0f) << c.name;
    }
}

TEST(AudioClipTest, ReadsOggFilesWithTheirExactLength) {
    std::ifstream file(TEST_DATA_DIR "/data/tone.ogg", std::ios::binary);
    std::stringstream bytes;
    bytes << file.rdbuf();
    AudioClip clip;
    clip.Read(bytes.str());
    EXPECT_EQ(clip.get_channels(), 2);
    const auto& samples = clip.get_data()->samples;
    EXPECT_EQ(samples.size(), 2u * 11025) << "a loop needs the exact length";
    int left = 0, right = 0;
    for (size_t i = 0; i < samples.size(); i += 2) {
        left = std::max<int>(left, samples[i]);
        right = std::max<int>(right, samples[i + 1]);
    }
    EXPECT_NEAR(left, 8231, 300);
    EXPECT_NEAR(right, 4115, 300);
}

TEST(AudioClipTest, KeepsTheOldSoundIfTheNewFileIsInvalid) {
    AudioClip clip;
    clip.Read(CreateWavFile(1, 1, 16, ToBytes(int16_t(5))));
    std::string whole = CreateWavFile(1, 1, 16, ToBytes(int16_t(5)));
    struct Case {
        std::string bytes;
        const char* message;
    };
    // The cuts hit certain places in the file: 20 bytes end right after the header of the "fmt "
    // chunk, and 40 bytes end after the name "LIST", so that the format is complete but there is
    // no data chunk.
    const Case cases[] = {
        {"", "neither a WAV file nor an Ogg Vorbis file"},
        {"OggS and then nothing", "neither a WAV file nor an Ogg Vorbis file"},
        {whole.substr(0, 20), "incomplete"},
        {whole.substr(0, 40), "contains no sound"},
        {CreateWavFile(1, 6, 16, ToBytes(int16_t(5))), "save it as 16-bit PCM"},
        {CreateWavFile(2, 1, 4, "adpcm"), "save it as 16-bit PCM"},
        {CreateWavFile(1, 0, 16, "1234"), "save it as 16-bit PCM"},
    };
    for (const Case& c : cases) {
        EXPECT_THAT([&] { clip.Read(c.bytes); }, ThrowsMessage<std::runtime_error>(HasSubstr(c.message)));
        // Read must not change the clip before the whole file has proved valid, so the sample 5
        // from the first Read is still there after each failure.
        EXPECT_THAT(clip.get_data()->samples, ElementsAre(5));
    }
}

}  // namespace
}  // namespace brawl::engine
