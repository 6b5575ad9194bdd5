/*
 * Provides pictures and text checks for the lobby's panels. ShowPortrait, ShowNation and
 * ShowGender first look up a name in a fixed table, then get the sprite through
 * UmboTool::GetSprite, which chooses an atlas and lets UmboUIAtlas cut the cell out of its sheet.
 * Atlases and sprites are kept after their first use. Names and messages go through the SDK's
 * review, and ReplaceRejectedText turns the verdict into the text to use.
 */
#include "game/social_ui/core/UmboTool.h"

#include <nlohmann/json.hpp>

#include "engine/assets/Assets.h"
#include "engine/canvas/Image.h"
#include "engine/console/Log.h"
#include "engine/scene/Template.h"
#include "engine/types/Unicode.h"
#include "game/framework/util/ObjectExtensions.h"
#include "game/lobby/UmboLogger.h"
#include "game/lobby/UmboText.h"
#include "game/lobby/core/UmboManager.h"
#include "game/lobby/models/UmboChat.h"
#include "game/sdk/StrictJson.h"
#include "game/sdk/manager/SDKManager.h"
#include "game/social_ui/core/Flag.h"

namespace brawl {

using engine::Sprite;

// Both defaults must exist in the tables of Icon and Flag, because the Show methods find pictures
// only through these.
const std::string ImgFmt::DefaultPhoto = "img_touxiang_a00";
const std::string ImgFmt::DefaultNation = "United Nations";
const std::string ImgFmt::NationFmt = "UmboUI/Texture/nationflag/{0}";
const std::string ImgFmt::PlayerIconFmt = "UmboUI/Texture/profile_photo/{0}";
const std::string ImgFmt::GenderIconFmt = "UmboUI/Texture/gender/{0}";
const std::string ImgFmt::AtlasNationPath = "UmboUI/Prefab/atl_nationflag";
const std::string ImgFmt::AtlasPhotoPath = "UmboUI/Prefab/atl_profile_photo";
const std::string ImgFmt::AtlasGenderPath = "UmboUI/Prefab/atl_gender";

const std::string Gender::Male = "Male";
const std::string Gender::Female = "Female";
const std::string Gender::Secret = "Secret";

// Secret has no picture, so ShowGender returns false for it and leaves the image as it was.
const std::map<std::string, std::string>& Gender::get_ImgPath() {
    static const std::map<std::string, std::string> kPictures{{Male, "ico_boy"}, {Female, "ico_girl"}};
    return kPictures;
}

Ref<Sprite> UmboUIAtlas::GetSprite(const std::string& spName) {
    // Builds the index at the first call and again when the number of names has changed. The names
    // must be distinct, because only then do both sizes match afterwards. Sprites are dropped too,
    // since their positions belong to the old list.
    if (Index.size() != names.size()) {
        Index.clear();
        for (size_t i = 0; i < names.size(); ++i) Index[names[i]] = static_cast<int>(i);
        sprites.assign(names.size(), nullptr);
    }
    auto found = Index.find(spName);
    if (found == Index.end() || !sheet) return nullptr;
    Ref<Sprite>& sprite = sprites[found->second];
    if (!sprite) {
        // At least one column, so that a sheet narrower than a cell doesn't lead to a division by
        // zero below. With a sheet of 1024 x 1024 and cells of 128 x 128, there are 8 columns, and
        // index 10 is in column 2, row 1. Its rectangle starts at x = 257 and y = 1024 - 256 + 1 =
        // 769 and is 126 wide and high. Rows count from the top, but y counts from the bottom.
        int columns = std::max(1, static_cast<int>(sheet->get_width() / cellSize.x));
        int column = found->second % columns, row = found->second / columns;
        // Leave out the border of the cell. Otherwise texture filtering would mix in pixels of the neighboring cells.
        sprite = new Sprite(sheet, {column * cellSize.x + 1, sheet->get_height() - (row + 1) * cellSize.y + 1,
                                    cellSize.x - 2, cellSize.y - 2});
        sprite->set_name(spName);
    }
    return sprite;
}

Ref<Sprite> UmboTool::GetSprite(const std::string& path, const std::string& name) {
    struct AtlasFormat {
        const std::string &format, &atlas;
        Ref<engine::Template> loaded;
    };
    static AtlasFormat atlasFormats[] = {{ImgFmt::NationFmt, ImgFmt::AtlasNationPath, nullptr},
                                         {ImgFmt::PlayerIconFmt, ImgFmt::AtlasPhotoPath, nullptr},
                                         {ImgFmt::GenderIconFmt, ImgFmt::AtlasGenderPath, nullptr}};
    for (AtlasFormat& atlasFormat : atlasFormats) {
        // Compares with the whole format, including "{0}". Callers therefore pass the format
        // itself and the sprite name separately. A path with the name already filled in doesn't
        // match.
        if (!path.starts_with(atlasFormat.format)) continue;
        // An atlas that isn't available is looked for again at the next call, while a loaded one
        // stays in the static array.
        if (!atlasFormat.loaded && engine::Assets::Has(atlasFormat.atlas))
            atlasFormat.loaded = engine::Assets::Load<engine::Template>(atlasFormat.atlas);
        Ref<UmboUIAtlas> atlas =
            atlasFormat.loaded ? atlasFormat.loaded->get_root()->GetComponent<UmboUIAtlas>() : nullptr;
        if (atlas) return atlas->GetSprite(name);
        break;
    }
    UmboLogger::LogDebug("can't find sprite " + path + name);
    return nullptr;
}

Ref<engine::Texture> UmboTool::CreateTextureByPath(const std::string& imgPath) {
    if (engine::Assets::Has(imgPath)) return engine::Assets::Load<engine::Texture>(imgPath);
    UmboLogger::LogFormat("Create texture failed,path[{0}]", {imgPath});
    return nullptr;
}

// Without a sprite, the image keeps its previous picture. The result tells whether the sprite was
// found, even if there is no image.
static bool ShowSprite(const Ref<engine::Image>& image, const std::string& format, const std::string& name) {
    Ref<Sprite> sprite = UmboTool::GetSprite(format, name);
    if (image && sprite) image->sprite = sprite;
    return sprite != nullptr;
}

// Returns false for an icon that isn't in the table of portraits, without looking in the atlas.
bool UmboTool::ShowPortrait(const Ref<engine::Image>& image, const std::string& icon) {
    const IconItem* item = Icon::Find(icon);
    return item && ShowSprite(image, ImgFmt::PlayerIconFmt, item->icon);
}

void Portrait::Created() { UmboTool::ShowPortrait(GetComponent<engine::Image>(), icon); }

bool UmboTool::ShowNation(const Ref<engine::Image>& image, const std::string& nation) {
    const FlagItem* item = Flag::Find(nation);
    return item && ShowSprite(image, ImgFmt::NationFmt, item->icon);
}

bool UmboTool::ShowGender(const Ref<engine::Image>& image, const std::string& gender) {
    auto found = Gender::get_ImgPath().find(gender);
    return found != Gender::get_ImgPath().end() && ShowSprite(image, ImgFmt::GenderIconFmt, found->second);
}

// Measures a name by width instead of bytes: ASCII characters count 1, others up to U+FFFF count 2
// and those above count 4. "Li李😀" has the length 1 + 1 + 2 + 4 = 8.
int UmboTool::GetCharLength(const std::string& text) {
    int length = 0;
    // The loop has no increment of its own, because ReadUtf8Character moves the index to the next
    // character.
    for (size_t index = 0; index < text.size();) {
        char32_t character = engine::ReadUtf8Character(text, index);
        length += character < 0x80 ? 1 : character < 0x10000 ? 2 : 4;
    }
    return length;
}

std::string UmboTool::RemoveOuterSpaces(std::string name) {
    // For "  Li  ", this leaves "  Li", and the next line removes the 2 spaces in front. If there
    // are only spaces, the search returns npos, npos + 1 is 0, and the whole text is erased. Tabs
    // and line breaks stay.
    name.erase(name.find_last_not_of(' ') + 1);
    return name.erase(0, name.find_first_not_of(' '));
}

std::string UmboTool::ReviewNickName(const std::string& name) {
    return ReplaceRejectedText(name, SDKManager::get_Instance()->qoReviewNickname(name));
}

std::string UmboTool::ReviewWords(const std::string& content) {
    return ReplaceRejectedText(content, SDKManager::get_Instance()->qoReviewWords("100", "1", content));
}

// Callers must continue with the returned text instead of their own. A review that isn't valid
// JSON throws an exception.
std::string UmboTool::ReplaceRejectedText(const std::string& text, const std::string& reviewJson) {
    nlohmann::json verdict = nlohmann::json::parse(reviewJson);
    int code = StrictJson::GetInteger(StrictJson::GetMember(verdict, "code"));
    std::string message = StrictJson::GetText(StrictJson::GetMember(verdict, "message"));
    engine::Log::Info("ReviewWords message ={}, code={}", message, code);
    // 100 and 200: accepted. 206: the message is the text with replaced words. All other codes: rejected.
    if (code == 100 || code == 200) return text;
    // The player sees this tip for code 206 too, where the text is still used with its replaced
    // words.
    UmboManager::get_Instance()->get_UmboChat()->ShowTipByKey(UmboText::IllegalContent);
    return code == 206 ? message : "***";
}

// These extension methods only forward to VentrelExtension, so changes in behavior belong there.
Ref<Component> UmboGameObjectExtension::UmboExGetOrAddComponent(Ref<SceneObject> object, const engine::Type& type) {
    return VentrelExtension::GetOrAddComponent(object, type);
}
void UmboTransformExtension::UmboExSetLocalPositionX(Ref<SceneObject> object, float value) {
    VentrelExtension::SetLocalPositionX(object, value);
}
void UmboTransformExtension::UmboExSetLocalPositionY(Ref<SceneObject> object, float value) {
    VentrelExtension::SetLocalPositionY(object, value);
}

}  // namespace brawl
