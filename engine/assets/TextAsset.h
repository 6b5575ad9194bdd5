#pragma once
#include "engine/scene/Object.h"

namespace brawl::engine {

/// The content of a file as text or bytes, for example a script, a table or a level. Every content file can be loaded
/// as a TextAsset.
class SCRIPT TextAsset : public Asset {
public:
    void Read(std::string_view bytes) override;
    size_t get_bytes() const override;
    SCRIPT const std::string& get_text() const;

private:
    std::string text;
};

}  // namespace brawl::engine
