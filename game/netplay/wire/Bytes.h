#pragma once
#include <cstdint>
#include <cstring>
#include <string_view>
#include <type_traits>
#include <vector>

namespace brawl::Network {

/// Bytes of a network message. Numbers begin with the lowest byte (little-endian), as in memory on all supported
/// platforms.
using Bytes = std::vector<uint8_t>;

template <class T>
void Append(Bytes& to, T value) {
    static_assert(std::is_arithmetic_v<T>);
    size_t end = to.size();
    to.resize(end + sizeof(T));
    std::memcpy(to.data() + end, &value, sizeof(T));
}

/// Returns the frame type for a body of this length. The frame type says how many bytes the length has: 0, 1 and 2 mean
/// one, two and four bytes. Each frame starts with its type and the inverted type, followed by the length and the body.
inline uint8_t GetFrameType(size_t length) { return length < 0x100 ? 0 : length < 0x10000 ? 1 : 2; }
inline void AppendLength(Bytes& to, size_t length) {
    switch (GetFrameType(length)) {
        case 0: return Append(to, static_cast<uint8_t>(length));
        case 1: return Append(to, static_cast<uint16_t>(length));
        default: Append(to, static_cast<uint32_t>(length));
    }
}

/// Reads received bytes from front to back. Call `Has` before each read, because reading doesn't check the size.
struct Reader {
    const uint8_t* data = nullptr;
    int end = 0;  ///< the end of the data that may be read
    int position = 0;

    bool Has(int size) const { return size >= 0 && size <= end - position; }
    template <class T>
    T Read() {
        T value;
        std::memcpy(&value, data + position, sizeof(T));
        position += sizeof(T);
        return value;
    }
    std::string_view ReadText(int length) {
        position += length;
        return {reinterpret_cast<const char*>(data) + position - length, static_cast<size_t>(length)};
    }
};

}  // namespace brawl::Network
