#include "engine/render/Mesh.h"

#include <nlohmann/json.hpp>

#include "engine/store/Json.h"

namespace brawl::engine {

void Mesh::Read(std::string_view bytes) {
    std::vector<Part> read;
    auto json = ReadJson(bytes);
    for (const auto& part : json.at("parts")) {
        read.emplace_back();
        for (const auto& corner : part.at("outline")) {
            read.back().outline.emplace_back();
            for (const auto& hold : corner) {
                const auto& at = hold.at("at");
                read.back().outline.back().push_back(
                    {hold.value("bone", 0), {at.at(0), at.at(1), at.at(2)}, hold.value("weight", 1.f)});
            }
        }
    }
    parts = std::move(read);
}

void Mesh::AppendPart(const Mesh& otherMesh, int partIndex, int boneIndexOffset) {
    Part copy = otherMesh.parts.at(partIndex);
    for (Corner& corner : copy.outline)
        for (BoneWeight& hold : corner) hold.bone += boneIndexOffset;
    parts.push_back(std::move(copy));
}

}  // namespace brawl::engine
