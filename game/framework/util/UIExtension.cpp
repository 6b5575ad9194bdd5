#include "game/framework/util/UIExtension.h"

#include "engine/canvas/Text.h"
#include "engine/types/Unicode.h"

namespace brawl {

void UIExtension::SetTextAutoAdaptLength(Ref<engine::Text> text, const std::string& content, float maxWidth) {
    if (maxWidth == 0) maxWidth = text->get_rectangle()->sizeDelta.x;
    Ref<engine::Font> font = text->font ? text->font : engine::Font::get_default();
    int width = 0;
    std::string result;
    for (size_t index = 0; index < content.size();) {
        size_t begin = index;
        char32_t character = engine::ReadUtf8Character(content, index);
        Ref<engine::Font> usedFont = font->FindFontFor({&character, 1});
        int advance = usedFont->GetCharacterWidth(static_cast<int>(character), static_cast<int>(text->fontSize));
        width += advance;
        if (width + advance > maxWidth) {  // reserves the width of one more character for the dots
            result += "...";
            break;
        }
        result.append(content, begin, index - begin);
    }
    text->text = result;
}

}  // namespace brawl
