#pragma once
#include <cstdint>
#include <cstring>
#include <string_view>
#include <type_traits>
#include <vector>

namespace brawl::Network {

/// What stands on the wire, lower bytes first. Machines of today write them so, too.
using Bytes = std::vector<uint8_t>;

template <class T>
void Append(Bytes& to, T value) {
    static_assert(std::is_arithmetic_v<T>);
    size_t end = to.size();
    to.resize(end + sizeof(T));
    std::memcpy(to.data() + end, &value, sizeof(T));
}

/// How a body travels: after a byte that tells in how many bytes its length stands, and the same byte turned over.
/// 0, 1 and 2 mean one, two and four bytes.
inline uint8_t FrameFor(size_t length) { return length < 0x100 ? 0 : length < 0x10000 ? 1 : 2; }
inline void AppendLength(Bytes& to, size_t length) {
    switch (FrameFor(length)) {
        case 0: return Append(to, static_cast<uint8_t>(length));
        case 1: return Append(to, static_cast<uint16_t>(length));
        default: Append(to, static_cast<uint32_t>(length));
    }
}

/// Reads received bytes from front to back. Ask `Has` first.
struct Reader {
    const uint8_t* data = nullptr;
    int end = 0;  ///< what lies behind it belongs to somebody else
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
