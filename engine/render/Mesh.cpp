/*
 * Builds the parts of a mesh from JSON and appends parts of other meshes, with their bone numbers
 * shifted to match a combined bone list.
 */
#include "engine/render/Mesh.h"

#include <nlohmann/json.hpp>

#include "engine/store/Json.h"

namespace brawl::engine {

void Mesh::Read(std::string_view bytes) {
    // Parts are collected separately, so an exception for a missing key leaves the old parts
    // intact.
    std::vector<Part> newParts;
    auto json = ReadJson(bytes);
    for (const auto& part : json.at("parts")) {
        newParts.emplace_back();
        for (const auto& corner : part.at("outline")) {
            newParts.back().outline.emplace_back();
            for (const auto& boneWeight : corner) {
                const auto& position = boneWeight.at("at");
                newParts.back().outline.back().push_back({boneWeight.value("bone", 0),
                                                          {position.at(0), position.at(1), position.at(2)},
                                                          boneWeight.value("weight", 1.f)});
            }
        }
    }
    parts = std::move(newParts);
}

void Mesh::AppendPart(const Mesh& otherMesh, int partIndex, int boneIndexOffset) {
    // Copying first allows appending a part of the same mesh. An invalid index throws an
    // exception.
    Part copy = otherMesh.parts.at(partIndex);
    for (Corner& corner : copy.outline)
        for (BoneWeight& boneWeight : corner) boneWeight.bone += boneIndexOffset;
    parts.push_back(std::move(copy));
}

}  // namespace brawl::engine
