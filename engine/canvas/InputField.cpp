/*
 * Edits a line or block of UTF-8 text with a caret, a selection, the clipboard and input methods.
 * `OnUpdateSelected` turns typed text and keys into calls of `InsertText`, `EraseText` and
 * `MoveCaret`, which end in `UpdateDisplayedText`; that rebuilds what the label shows. `caret` and
 * `selectionStart` are byte indexes into `text`, and the selection is empty when they are equal.
 * The label can differ from `text`: it may show asterisks, unfinished input-method text or only a
 * part of the line, so indexes must be converted in both directions. `LateUpdate` then places the
 * caret and the highlight.
 */
#include "engine/canvas/InputField.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <utility>

#include "engine/canvas/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Time.h"
#include "engine/types/Unicode.h"

namespace brawl::engine {

static const float kDoubleClick = 0.4f;  // the longest time between two clicks of a double click, in real seconds

static size_t CountCharacters(std::string_view text) {
    size_t count = 0;
    for (size_t index = 0; index < text.size(); ++count) ReadUtf8Character(text, index);
    return count;
}

/// Returns where the part begins that Backspace deletes. In Thai, this is a single vowel sign or tone mark, because
/// each has its own key.
static size_t FindBackspaceStart(std::string_view text, size_t end) {
    // EraseText ignores an empty range, so Backspace at the start of the text does nothing.
    if (end == 0) return 0;
    size_t start = end - 1;
    while (start > 0 && (text[start] & 0xc0) == 0x80) --start;
    // ReadUtf8Character advances the index it gets, so it works on a copy and `start` stays at the
    // first byte of the character.
    size_t next = start;
    char32_t character = ReadUtf8Character(text, next);
    bool isThai = character >= 0xe00 && character < 0xe80;
    return isThai ? start : FindGraphemeStart(text, end);
}

void InputField::Enabled() {
    Selectable::Enabled();
    UpdateDisplayedText();
}

void InputField::Disabled() {
    // Only the selected field may stop text input, because another field could be using it.
    // Unfinished text is dropped here, whereas StopTextInput would insert it.
    if (isSelected) {
        SDL_StopTextInput();
        Input::ClearComposition();
    }
    composition.clear();
    Selectable::Disabled();
}

void InputField::set_text(std::string to) {
    // Setting the same text neither moves the caret nor calls the handlers, so a handler of
    // `onValueChanged` can set the text it was given without an endless loop.
    if (to == text) return;
    text = std::move(to);
    // The old indexes could lie beyond the end of a shorter text. They must be valid before the
    // displayed text is rebuilt.
    caret = selectionStart = text.size();
    UpdateDisplayedText();
    onValueChanged(text);
}

size_t InputField::GetIndexInDisplayedText(size_t textIndex) const {
    // A password shows one asterisk per character, however many bytes it has. In "é1", byte index
    // 2 is behind the first character and becomes 1. Unfinished input-method text isn't counted
    // here; GetIndexInLabel adds it.
    return isPassword ? CountCharacters(std::string_view(text).substr(0, textIndex)) : textIndex;
}

size_t InputField::GetIndexInText(size_t displayedTextIndex) const {
    if (!isPassword) return std::min(displayedTextIndex, text.size());
    size_t index = 0;
    for (size_t i = 0; i < displayedTextIndex && index < text.size(); ++i) ReadUtf8Character(text, index);
    return index;
}

void InputField::UpdateDisplayedText() {
    displayText = isPassword ? std::string(CountCharacters(text), '*') : text;
    // Unfinished text is shown at the caret but isn't part of `text` yet. It also hides the
    // placeholder, which depends on `displayText`.
    displayText.insert(GetIndexInDisplayedText(caret), composition);
    if (label) {
        label->richText = false;
        label->direction = ReadingDirection::FromFirstLetter;
        if (isMultiLine)
            label->text = displayText;
        else
            ScrollTextToCaret();
    }
    if (placeholder) placeholder->set_enabled(displayText.empty());
}

// Shows the part of a single-line text that fits into the label. This part always contains the caret.
void InputField::ScrollTextToCaret() {
    label->wraps = false;
    // The label first gets the whole text, so that `line` can measure any part of it. Only the
    // last statement replaces it with the visible part.
    label->text = displayText;
    const TextLayout& line = label->get_layout();
    float availableWidth = label->get_rectangle()->get_width();
    // The caret is drawn behind the unfinished text. A field that isn't selected shows the
    // beginning of its text.
    size_t caretIndex = isSelected ? GetIndexInDisplayedText(caret) + composition.size() : 0;
    // The text may have become shorter, or the caret may have moved to the left of the visible
    // part.
    firstVisible = std::min({firstVisible, caretIndex, displayText.size()});
    // Scrolls forward until the caret fits. If five equally wide letters fit and the caret is at
    // the end of "abcdefgh", `firstVisible` goes from 0 to 3 and "defgh" remains.
    while (firstVisible < caretIndex && line.GetWidth(firstVisible, caretIndex) > availableWidth)
        firstVisible = FindGraphemeEnd(displayText, firstVisible);
    // Scrolls back while the whole rest of the text still fits, so that no space stays empty after
    // text was deleted.
    while (firstVisible > 0 &&
           line.GetWidth(FindGraphemeStart(displayText, firstVisible), displayText.size()) <= availableWidth)
        firstVisible = FindGraphemeStart(displayText, firstVisible);
    size_t end = displayText.size();
    while (end > caretIndex && end > firstVisible && line.GetWidth(firstVisible, end) > availableWidth)
        end = FindGraphemeStart(displayText, end);
    // The visible part can begin with a word in another language. Keep the direction of the whole text.
    label->direction = line.get_isRightToLeft() ? ReadingDirection::RightToLeft : ReadingDirection::LeftToRight;
    label->text = displayText.substr(firstVisible, end - firstVisible);
}

void InputField::InsertText(const std::string& typedText) {
    // Typed or pasted text replaces the selection. This calls `onValueChanged` once for the erased
    // part, before the call for the new text.
    if (selectionStart != caret) EraseText(selectionStart, caret);
    for (size_t i = 0; i < typedText.size();) {
        size_t begin = i;
        char32_t code = ReadUtf8Character(typedText, i);
        std::string character = typedText.substr(begin, i - begin);
        // Skips control characters. Pasting two lines into a single-line field therefore joins
        // them.
        if (code < ' ' && !(code == '\n' && isMultiLine)) continue;
        // The limit counts characters, not bytes. What was inserted before reaching it stays.
        if (characterLimit > 0 && static_cast<int>(CountCharacters(text)) >= characterLimit) break;
        // `validate` may return another string, or an empty one to reject the character. The caret
        // advances by the length of the result.
        if (validate) character = validate(text, static_cast<int>(caret), character);
        text.insert(caret, character);
        caret += character.size();
    }
    // Also clears the selection and updates the label, so that handlers see a consistent field.
    MoveCaret(caret);
    onValueChanged(text);
}

void InputField::EraseText(size_t startIndex, size_t endIndex) {
    if (startIndex == endIndex) return;
    if (startIndex > endIndex) std::swap(startIndex, endIndex);
    text.erase(startIndex, endIndex - startIndex);
    // The caret may have been behind the erased part, so it must move before the displayed text is
    // rebuilt.
    MoveCaret(startIndex);
    onValueChanged(text);
}

void InputField::MoveCaret(size_t newIndex, bool extendsSelection) {
    caret = newIndex;
    // When the selection is extended, `selectionStart` stays as its fixed end and only the caret
    // moves.
    if (!extendsSelection) selectionStart = newIndex;
    // Restarts the blinking, so that the caret is visible right after it moves.
    blink = 0;
    UpdateDisplayedText();
}

void InputField::SelectAll() {
    selectionStart = 0;
    MoveCaret(text.size(), true);
}

std::string InputField::get_selectedText() const {
    return text.substr(std::min(selectionStart, caret),
                       std::max(selectionStart, caret) - std::min(selectionStart, caret));
}

void InputField::OnSelect() {
    Selectable::OnSelect();
    MoveCaret(text.size());
    SDL_StartTextInput();
    Input::IgnoreTextOfHeldKeys();
}

void InputField::StopTextInput() {
    SDL_StopTextInput();
    if (composition.empty()) return;
    Input::ClearComposition();
    // `composition` is emptied before InsertText runs. Otherwise the label would show the text
    // twice, as inserted and as unfinished text.
    InsertText(std::exchange(composition, {}));
}

void InputField::OnDeselect() {
    Selectable::OnDeselect();
    // Inserts unfinished text first, so that `onEndEdit` receives it too.
    StopTextInput();
    selectionStart = caret;
    UpdateDisplayedText();
    onEndEdit(text);
}

void InputField::OnPointerClick(PointerEventRef event) {
    Select();
    if (!composition.empty()) {  // insert the unfinished text before the click moves the caret
        StopTextInput();
        SDL_StartTextInput();
    }
    if (!label) return;
    // Stores the time of this click and compares it with the previous one in a single step.
    if (Time::get_unscaledTime() - std::exchange(clickedAt, Time::get_unscaledTime()) < kDoubleClick)
        return SelectAll();
    Vector2 position = label->get_rectangle()->ScreenToLocal(event->position) - label->get_layoutOrigin();
    // The label of a single-line field starts at `firstVisible`, so this offset is added before
    // the displayed index is converted to one in `text`.
    MoveCaret(GetIndexInText((isMultiLine ? 0 : firstVisible) + label->get_layout().FindCursorIndex(position)));
}

void InputField::OnSubmit() {
    if (isMultiLine)
        InsertText("\n");
    else if (!onSubmit.get_empty())
        onSubmit();
    else if (Ref<EventSystem> events = EventSystem::get_current())
        events->set_selected(nullptr);
}

void InputField::OnUpdateSelected() {
    if (!get_isInteractable()) return;
    // Finished text is inserted before the new composition is read, so that the composition
    // appears behind it.
    if (const std::string& typed = Input::get_text(); !typed.empty()) InsertText(typed);
    if (composition != Input::get_composition()) {
        composition = Input::get_composition();
        UpdateDisplayedText();
    }
    if (!composition.empty()) return;  // the input method handles the keys now

    if (Input::IsHeld(Key::LeftControl) || Input::IsHeld(Key::RightControl)) RunKeyboardShortcuts();
    bool extendsSelection = Input::IsHeld(Key::LeftShift) || Input::IsHeld(Key::RightShift);
    if (Input::WasPressed(Key::Home)) MoveCaret(0, extendsSelection);
    if (Input::WasPressed(Key::End)) MoveCaret(text.size(), extendsSelection);

    // Backspace, Delete and the arrow keys repeat their action while they are held.
    bool isHeld = false, wasPressed = false;
    repeatIn -= Time::get_unscaledDeltaTime();
    for (Key key : {Key::Backspace, Key::Delete, Key::LeftArrow, Key::RightArrow}) {
        isHeld |= Input::IsHeld(key);
        wasPressed |= Input::WasPressed(key);
    }
    // Continues in the frame of a key press, or when the timer has run out while a key is held.
    // The first repetition comes after 0.4 seconds, later ones after 0.04 seconds, and at most one
    // per frame. All four keys share the timer.
    if (!isHeld || (!wasPressed && repeatIn > 0)) return;
    repeatIn = wasPressed ? 0.4f : 0.04f;
    bool erases = Input::IsHeld(Key::Backspace) || Input::IsHeld(Key::Delete);
    // With a selection, both erasing keys delete just the selected text and no neighboring
    // character.
    if (selectionStart != caret && erases) return EraseText(selectionStart, caret);
    if (Input::IsHeld(Key::Backspace)) EraseText(FindBackspaceStart(text, caret), caret);
    if (Input::IsHeld(Key::Delete)) EraseText(caret, FindGraphemeEnd(text, caret));
    // The arrow keys follow the direction on the screen. In right-to-left text, the left arrow
    // moves to a later index.
    const bool isRightToLeft = label && label->get_layout().get_isRightToLeft();
    if (Input::IsHeld(isRightToLeft ? Key::RightArrow : Key::LeftArrow))
        MoveCaret(FindGraphemeStart(text, caret), extendsSelection);
    if (Input::IsHeld(isRightToLeft ? Key::LeftArrow : Key::RightArrow))
        MoveCaret(FindGraphemeEnd(text, caret), extendsSelection);
}

/// Selects all text for Control+A, and copies, pastes or cuts text for Control+C, V and X. If no text is selected,
/// Control+C copies the whole text.
void InputField::RunKeyboardShortcuts() {
    auto isPressed = [](const char* letter) { return Input::WasPressed(Input::FindKeyByLabel(letter)); };
    if (isPressed("A")) SelectAll();
    if (isPressed("V") && SDL_HasClipboardText()) {
        // SDL allocates this string and the caller must free it. The copy lets that happen before
        // InsertText calls any handlers.
        char* pasted = SDL_GetClipboardText();
        std::string copy = pasted;
        SDL_free(pasted);
        InsertText(copy);
    }
    // Keeps passwords out of the clipboard. Selecting and pasting still work.
    if (isPassword) return;
    // Cutting needs a selection. The text must be copied before it is erased.
    bool cuts = isPressed("X") && selectionStart != caret;
    if (cuts || isPressed("C")) SDL_SetClipboardText((selectionStart == caret ? text : get_selectedText()).c_str());
    if (cuts) EraseText(selectionStart, caret);
}

void InputField::LateUpdate() {
    Selectable::LateUpdate();
    PlaceSelectionHighlight();
    PlaceCaretGraphic();
}

size_t InputField::GetIndexInLabel(size_t textIndex) const {
    // Unfinished text sits at the caret and shifts all indexes from there on. With "abcd", caret 2
    // and composition "xy", the label shows "abxycd": index 1 stays 1, and index 2 becomes 4.
    size_t index = GetIndexInDisplayedText(textIndex) + (textIndex >= caret ? composition.size() : 0),
           begin = isMultiLine ? 0 : firstVisible;
    // Limits the index to the visible part, so that a selection that continues outside it ends at
    // the edge of the label.
    return std::clamp(index, begin, begin + label->text.size()) - begin;
}

Vector2 InputField::GetCaretPosition(size_t textIndex) const {
    return label->get_layoutOrigin() + label->get_layout().GetCursorPosition(GetIndexInLabel(textIndex));
}

/// Shows or hides a rectangle over the label, which marks the caret or the selected text. Creates the rectangle when it
/// is needed for the first time. Returns whether it is visible.
static bool ShowOrHideBox(Ref<Rectangle>& box, const char* name, const Text& label, float opacity, bool isVisible) {
    if (!box) {
        if (!isVisible) return false;
        Ref<SceneObject> object = Scene::New(name, label.get_object());
        object->set_localScale(Vector3::one);
        box = object->AddComponent<Rectangle>();
        // Positions now count from the lower left corner of the label. This is why the callers
        // subtract the origin of its rectangle.
        box->anchorMin = box->anchorMax = {0, 0};
        auto image = object->AddComponent<Image>();
        image->color = label.color;
        image->color.a *= opacity;
        // Otherwise the box would catch clicks that are meant for the field.
        image->catchesPointer = false;
    }
    box->get_object()->SetActive(isVisible);
    return isVisible;
}

void InputField::PlaceSelectionHighlight() {
    if (!label || !ShowOrHideBox(selectionBox, "Selection", *label, 0.3f, isSelected && selectionStart != caret))
        return;
    const size_t start = std::min(selectionStart, caret), end = std::max(selectionStart, caret);
    Vector2 from = GetCaretPosition(start), to = GetCaretPosition(end);
    Rect rect = label->get_rectangle()->get_rect();
    // One rectangle covers all selected lines at full width, even if the first and last are only
    // partly selected.
    if (from.y != to.y) {  // the selection spans several lines
        from.x = rect.x;
        to.x = rect.x + rect.width;
    } else {
        const float origin = label->get_layoutOrigin().x;
        // In right-to-left text, the end of the selection can be left of its start. The range
        // gives the left and right edges in order, so the width doesn't become negative.
        const auto [left, right] = label->get_layout().GetHorizontalRange(GetIndexInLabel(start), GetIndexInLabel(end));
        from.x = origin + left;
        to.x = origin + right;
    }
    selectionBox->pivot = {0, 1};
    selectionBox->sizeDelta = {to.x - from.x, from.y - to.y + label->fontSize * 1.2f};
    selectionBox->anchoredPosition = from - Vector2(rect.x, rect.y);
}

void InputField::PlaceCaretGraphic() {
    blink += Time::get_unscaledDeltaTime();
    // The caret is visible in the first half of each second: 0.3 gives 0 and shows it, 0.7 gives 1
    // and hides it.
    if (!label || !ShowOrHideBox(caretBox, "Caret", *label, 1, isSelected && static_cast<int>(blink * 2) % 2 == 0))
        return;
    Rect rect = label->get_rectangle()->get_rect();
    caretBox->sizeDelta = {2, label->fontSize * 1.2f};
    caretBox->pivot = {0.5f, 1};
    caretBox->anchoredPosition = GetCaretPosition(caret) - Vector2(rect.x, rect.y);
    // Corners 0 and 2 are diagonally opposite, so their difference is the size of the caret. The
    // input method can then place its window beside it.
    auto corners = caretBox->get_worldCorners();
    Input::PlaceInputMethodWindow(
        {corners[0].x, corners[0].y, corners[2].x - corners[0].x, corners[2].y - corners[0].y});
}

}  // namespace brawl::engine
