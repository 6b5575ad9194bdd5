#pragma once
#include <functional>

#include "engine/canvas/Image.h"
#include "engine/canvas/Selectable.h"
#include "engine/canvas/Text.h"
#include "engine/types/Callback.h"

namespace brawl::engine {

/// A text field that the player can type into while it is selected. Control+A or a double click selects all text.
class SCRIPT InputField : public Selectable, public PointerClick {
public:
    InputField() { highlightedScale = pressedScale = 1; }  // the text shouldn't change its size under the pointer

    /// Shows the text; a single-line field shows only the part around the caret if the text is too long.
    Ref<Text> label;
    Ref<Graphic> placeholder;  ///< visible while the field is empty
    int characterLimit = 0;    ///< the maximum number of characters; 0 means no limit
    bool isPassword = false;
    bool isMultiLine = false;
    SCRIPT CallbackList<std::string> onValueChanged;
    SCRIPT CallbackList<std::string> onEndEdit;  ///< called when the player confirms the text or leaves the field
    /// Called when the player confirms the text; with a listener, the field stays selected afterwards.
    SCRIPT CallbackList<> onSubmit;
    /// Called for each typed character with the text so far, the position and the character. Returns the text to
    /// insert, which may be empty.
    std::function<std::string(const std::string& text, int index, const std::string& typed)> validate;

    SCRIPT const std::string& get_text() const { return text; }
    SCRIPT void set_text(std::string to);
    SCRIPT bool get_isFocused() const { return isSelected; }
    SCRIPT void SelectAll();  ///< selects all text, so that the next typed character replaces it

    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;
    void OnPointerClick(PointerEventRef event) override;
    void OnSelect() override;
    void OnDeselect() override;
    void OnUpdateSelected() override;
    void OnSubmit() override;
    bool OnMove(Vector2 direction) override { return direction.x != 0 || isMultiLine; }
    bool get_takesText() const override { return true; }

private:
    void InsertText(const std::string& typed);
    void Erase(size_t from, size_t to);
    /// Moves the caret. If `extendsSelection` is true, the text between the old and the new position is added to the
    /// selection.
    void MoveCaret(size_t to, bool extendsSelection = false);
    std::string get_selectedText() const;
    void HandleClipboardKeys();
    void UpdateLabel();
    void ShowVisiblePart();
    void ShowCaret();
    void ShowSelection();
    /// Returns the position of the caret in front of this byte of the text: its upper end, relative to the label's
    /// pivot.
    Vector2 GetCaretPosition(size_t index) const;
    /// Convert between a byte index in `text` and one in the displayed text, which consists of asterisks for passwords.
    size_t ToDisplayIndex(size_t index) const;
    size_t FromDisplayIndex(size_t index) const;

    std::string text;
    size_t caret = 0;           // the index of the byte after the caret
    size_t selectionStart = 0;  // the other end of the selected text; equal to `caret` if nothing is selected
    std::string displayText;    // the displayed text, including what an input method is still composing
    size_t firstVisible = 0;    // the index in the displayed text at which the visible part begins
    std::string composition;    // text that an input method is still composing; displayed before the caret
    Ref<Rectangle> caretBox, selectionBox;
    float blink = 0, repeatIn = 0, clickedAt = -1;
};

}  // namespace brawl::engine
