/*
 * Holds a decoded picture in main memory and copies it to OpenGL only when its handle is
 * requested. The setters clear `isUploaded`, and the next `get_handle` then sends the pixels and
 * the sampling settings together. A sprite shows a rectangle of a texture that comes from
 * `Assets`, or of one that it owns and deletes.
 */
#include "engine/render/Texture.h"

#include <epoxy/gl.h>

#include <array>
#include <memory>
#include <nlohmann/json.hpp>

#include "engine/assets/Assets.h"
#include "engine/console/Log.h"
#include "engine/render/Window.h"
#include "engine/store/Json.h"

namespace brawl::engine {

Texture::~Texture() {
    // Closing the window deletes the OpenGL context, after which no OpenGL function may be called.
    // A handle of 0 means that nothing was uploaded.
    if (handle && Window::get_isOpen()) glDeleteTextures(1, &handle);
}

void Texture::Read(std::string_view bytes) {
    set_picture(Picture::Decode(bytes, Picture::kMaxSize));
    constexpr size_t kMegabyte = 1 << 20, kLargeTextureBytes = 64 * kMegabyte;
    if (get_bytes() >= kLargeTextureBytes)
        Log::Warning(
            "The picture '{}' is very large: {} x {} pixels need {} MB of memory. Use a smaller one if possible",
            get_name(), get_width(), get_height(), get_bytes() / kMegabyte);
}

void Texture::set_picture(Picture newPicture) {
    picture = std::move(newPicture);
    isUploaded = false;
}

void Texture::set_pointFiltered(bool isEnabled) {
    pointFiltered = isEnabled;
    isUploaded = false;
}

void Texture::set_repeats(bool isEnabled) {
    if (repeats != isEnabled) isUploaded = false;
    repeats = isEnabled;
}

unsigned Texture::get_handle() const {
    if (isUploaded) return handle;
    if (!handle) glGenTextures(1, &handle);
    // Multiply the colors by their opacity. Otherwise the hidden color of transparent pixels would be visible at the
    // edges of the picture.
    std::vector<uint8_t> pixels(picture.get_data(), picture.get_data() + get_bytes());
    for (size_t i = 0; i < pixels.size(); i += 4)
        for (size_t channel = 0; channel < 3; ++channel)
            pixels[i + channel] = static_cast<uint8_t>((pixels[i + channel] * pixels[i + 3] + 127) / 255);
    glBindTexture(GL_TEXTURE_2D, handle);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, get_width(), get_height(), 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, pointFiltered ? GL_NEAREST : GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, pointFiltered ? GL_NEAREST : GL_LINEAR_MIPMAP_LINEAR);
    // The minifying filter of smoothed textures reads the smaller levels, which are computed from
    // the pixels uploaded above.
    if (!pointFiltered) glGenerateMipmap(GL_TEXTURE_2D);
    isUploaded = true;
    return handle;
}

Sprite::~Sprite() { delete ownTexture.get(); }

Ref<Sprite> Sprite::FromPicture(std::string_view pictureBytes, int maxSidePixels) {
    // Decoding comes first, so that an invalid picture throws before the sprite exists.
    auto texture = std::make_unique<Texture>(Picture::Decode(pictureBytes, maxSidePixels));
    auto* sprite = new Sprite;
    sprite->set_texture(sprite->ownTexture = texture.release());
    return sprite;
}

void Sprite::Read(std::string_view bytes) {
    if (!bytes.starts_with('{')) {
        if (!ownTexture) ownTexture = new Texture;
        // The warning about large pictures in `Texture::Read` contains this name.
        ownTexture->set_name(get_name());
        ownTexture->Read(bytes);
        // Must follow `Read`, because `set_texture` derives `part` from the picture's size.
        set_texture(ownTexture);
        return;
    }
    auto json = ReadJson(bytes);
    // Selects the whole texture, so a "part" has to be applied afterwards.
    set_texture(Assets::Load<Texture>(json.at("texture").get<std::string>()));
    if (json.contains("part")) {
        const auto& p = json["part"];
        part = {p.at(0), p.at(1), p.at(2), p.at(3)};
    }
    const auto b = json.value("border", std::array<float, 4>());
    border = {b[0], b[1], b[2], b[3]};
    const auto p = json.value("pivot", std::array{0.5f, 0.5f});
    pivot = {p[0], p[1]};
    pixelsPerUnit = json.value("pixelsPerUnit", 100.f);
}

void Sprite::set_texture(Ref<Texture> to) {
    texture = to;
    part = to ? Rect(0, 0, to->get_width(), to->get_height()) : Rect();
}

Rect Sprite::get_textureArea() const {
    if (!texture) return {0, 0, 1, 1};
    float width = texture->get_width(), height = texture->get_height();
    // In a texture of 128 x 64 pixels, the part {32, 0, 32, 64} becomes {0.25, 0, 0.25, 1}.
    return {part.x / width, part.y / height, part.width / width, part.height / height};
}

}  // namespace brawl::engine
