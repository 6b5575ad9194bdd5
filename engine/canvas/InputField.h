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

    /// Displays the text. If a single-line text is too long, the label displays only the part around the caret, or its
    /// beginning while the field isn't selected.
    Ref<Text> label;
    Ref<Graphic> placeholder;  ///< visible while the field is empty
    int characterLimit = 0;    ///< the maximum number of characters that the player can type; 0: no limit
    bool isPassword = false;
    bool isMultiLine = false;
    SCRIPT CallbackList<std::string> onValueChanged;
    SCRIPT CallbackList<std::string> onEndEdit;  ///< called when the field is deselected
    /// Called when the player confirms a single-line text. If no listener is set, the field is deselected instead.
    SCRIPT CallbackList<> onSubmit;
    /// Called for each typed character before it is inserted at `index`. Returns the text to insert instead, which may
    /// be empty.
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
    bool TryUseDirection(Vector2 direction) override { return direction.x != 0 || isMultiLine; }
    bool get_takesText() const override { return true; }

private:
    /// Switches text input off, and inserts the unfinished text of the input method. In Korean, the last syllable is
    /// always unfinished.
    void StopTextInput();
    void InsertText(const std::string& typedText);
    void EraseText(size_t startIndex, size_t endIndex);
    /// Moves the caret. If `extendsSelection` is true, the other end of the selection stays where it is. Otherwise
    /// nothing is selected any more.
    void MoveCaret(size_t newIndex, bool extendsSelection = false);
    std::string get_selectedText() const;
    void RunKeyboardShortcuts();
    void UpdateDisplayedText();
    void ScrollTextToCaret();
    void PlaceCaretGraphic();
    void PlaceSelectionHighlight();
    /// Returns the index in the label's text that belongs to the byte `textIndex` of the text. The label may display
    /// only a part of the text.
    size_t GetIndexInLabel(size_t textIndex) const;
    /// Returns where to draw the caret in front of the byte `textIndex` of the text. The result is the upper end of the
    /// caret, relative to the label's pivot.
    Vector2 GetCaretPosition(size_t textIndex) const;
    /// Converts between byte indices in `text` and in the displayed text. They differ for passwords, which are
    /// displayed as asterisks.
    size_t GetIndexInDisplayedText(size_t textIndex) const;
    size_t GetIndexInText(size_t displayedTextIndex) const;

    std::string text;
    size_t caret = 0;           // the index of the byte after the caret
    size_t selectionStart = 0;  // the other end of the selected text; equal to `caret` if nothing is selected
    std::string displayText;    // the displayed text, including what an input method is still composing
    size_t firstVisible = 0;    // the index in the displayed text at which the visible part begins
    std::string composition;    // text that an input method is still composing; displayed before the caret
    Ref<Rectangle> caretBox, selectionBox;
    float blink = 0, repeatIn = 0;  // seconds since the caret last moved, and until a held key repeats its action
    double clickedAt = -1;          // unscaled time of the last click
};

}  // namespace brawl::engine
