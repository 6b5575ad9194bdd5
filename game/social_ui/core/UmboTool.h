#pragma once
#include <map>
#include <string>

#include "game/Engine.h"

namespace brawl::engine {
class Texture;
}

namespace brawl {

/// The width for a player's name in a panel. Longer names are shortened and end with dots.
inline constexpr float kPanelNameWidth = 340;

/// Names and paths of the pictures in profiles.
class ImgFmt {
public:
    static const std::string DefaultPhoto;
    static const std::string DefaultNation;
    // Name formats of the pictures for nations, players and genders. `UmboTool::GetSprite` expects one of them, and
    // uses it to select the texture atlas.
    static const std::string NationFmt;
    static const std::string PlayerIconFmt;
    static const std::string GenderIconFmt;
    static const std::string AtlasNationPath;
    static const std::string AtlasPhotoPath;
    static const std::string AtlasGenderPath;
};

class Gender {
public:
    static const std::string Male;
    static const std::string Female;
    static const std::string Secret;
    /// Returns the sprite name for each gender. "Secret" has no sprite.
    static const std::map<std::string, std::string>& get_ImgPath();
};

/// A texture with many small pictures of the same size. The names are listed row by row, starting at the upper left
/// corner.
class SCRIPT UmboUIAtlas : public Component {
public:
    Ref<engine::Texture> sheet;
    Vector2 cellSize;
    std::vector<std::string> names;

    Ref<engine::Sprite> GetSprite(const std::string& spName);

private:
    std::map<std::string, int> Index;
    std::vector<Ref<engine::Sprite>> sprites;  // created when they are first needed
};

/// Shows one of the portraits in the image of its object.
class SCRIPT Portrait : public Component {
public:
    std::string icon;

    void Created() override;
};

class UmboTool {
public:
    /// Returns a sprite, or null if there is none with this name. "path" must be NationFmt, PlayerIconFmt or
    /// GenderIconFmt, without replacing the placeholder.
    static Ref<engine::Sprite> GetSprite(const std::string& path, const std::string& name);

    /// Loads a texture from the content. If it doesn't exist, logs this and returns null.
    static Ref<engine::Texture> CreateTextureByPath(const std::string& imgPath);

    // Show a picture of the profile. If the name is unknown, they return false and don't change the image.
    static bool ShowPortrait(const Ref<engine::Image>& image, const std::string& icon);
    static bool ShowNation(const Ref<engine::Image>& image, const std::string& nation);
    static bool ShowGender(const Ref<engine::Image>& image, const std::string& gender);

    /// Returns the length of a name for the length limit. ASCII characters count as one, characters above U+FFFF (most
    /// emoji) as four, and all others as two.
    static int GetCharLength(const std::string& text);

    /// Removes spaces at the beginning and end of a name. Some on-screen keyboards add a space after each word.
    static std::string RemoveOuterSpaces(std::string name);

    // Let the review service check a text. They return the text that may be used, or "***" if it was rejected.
    static std::string ReviewNickName(const std::string& name);
    static std::string ReviewWords(const std::string& content);

private:
    static std::string ReplaceRejectedText(const std::string& text, const std::string& reviewJson);
};

// The following two classes are only for external scripts and patches. The game uses VentrelExtension.
class UmboGameObjectExtension {
public:
    static Ref<Component> UmboExGetOrAddComponent(Ref<SceneObject> object, const engine::Type& type);
};
class UmboTransformExtension {
public:
    static void UmboExSetLocalPositionX(Ref<SceneObject> object, float value);
    static void UmboExSetLocalPositionY(Ref<SceneObject> object, float value);
};

}  // namespace brawl
