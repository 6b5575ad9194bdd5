#pragma once
#include <map>
#include <string>

#include "game/Engine.h"

namespace brawl::engine {
class Texture;
}

namespace brawl {

/// The room for a name beside somebody's picture; longer ones end in dots.
inline constexpr float kPanelNameWidth = 360;

/// Names and places of the pictures that profiles show.
class ImgFmt {
public:
    static const std::string DefaultPhoto;
    static const std::string DefaultNation;
    // Each stands for an atlas where a sprite is asked for.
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
    /// The sprite of a gender; "Secret" has none.
    static const std::map<std::string, std::string>& get_ImgPath();
};

/// Small pictures by their names: the cells of one sheet, from its upper left corner row by row.
class SCRIPT UmboUIAtlas : public Component {
public:
    Ref<engine::Texture> sheet;
    Vector2 cellSize;
    std::vector<std::string> names;

    Ref<engine::Sprite> GetSprite(const std::string& spName);

private:
    std::map<std::string, int> Index;
    std::vector<Ref<engine::Sprite>> sprites;  // made when first asked for
};

/// Shows in its image a portrait that players choose from.
class SCRIPT Portrait : public Component {
public:
    std::string icon;

    void Created() override;
};

class UmboTool {
public:
    /// `path` is one of the three formats of ImgFmt, as it is. None when there is no such picture.
    static Ref<engine::Sprite> GetSprite(const std::string& path, const std::string& name);

    /// A picture of the content; none, with a line in the log, when there is none.
    static Ref<engine::Texture> CreateTextureByPath(const std::string& imgPath);

    // What a profile shows. Each returns false, and leaves the picture as it was, for a name that isn't listed.
    static bool ShowPortrait(const Ref<engine::Image>& image, const std::string& icon);
    static bool ShowNation(const Ref<engine::Image>& image, const std::string& nation);
    static bool ShowGender(const Ref<engine::Image>& image, const std::string& gender);

    /// How much room a name takes: Latin letters count one, Chinese ones two, emoji four.
    static int GetCharLength(const std::string& text);

    // Ask the review service; they return the text to use, "***" for one that can't be used at all.
    static std::string ReviewNickName(const std::string& name);
    static std::string ReviewWords(const std::string& content);

private:
    static std::string Judge(const std::string& text, const std::string& reply);
};

}  // namespace brawl
