#pragma once
#include "engine/scene/Object.h"

namespace brawl::engine {

/// A file as it is: a script, a table, a level. Every file of the content can be loaded as one.
class SCRIPT TextAsset : public Asset {
public:
    void Read(std::string_view bytes) override;
    size_t get_bytes() const override;
    SCRIPT const std::string& get_text() const;

private:
    std::string text;
};

}  // namespace brawl::engine
