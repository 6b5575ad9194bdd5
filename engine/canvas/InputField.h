#pragma once
#include <functional>

#include "engine/canvas/Image.h"
#include "engine/canvas/Selectable.h"
#include "engine/canvas/Text.h"
#include "engine/types/Callback.h"

namespace brawl::engine {

/// Takes what the player types while it is selected. Control and A marks all of it, and so does a double click.
class SCRIPT InputField : public Selectable, public PointerClick {
public:
    InputField() { highlightedScale = pressedScale = 1; }  // what is written stands still

    Ref<Text> label;           ///< shows the text; of a single line the part around the writing mark
    Ref<Graphic> placeholder;  ///< seen while there is none
    int characterLimit = 0;    ///< 0 = none
    bool isPassword = false;
    bool isMultiLine = false;
    SCRIPT CallbackList<std::string> onValueChanged;
    SCRIPT CallbackList<std::string> onEndEdit;  ///< confirmed, or left
    SCRIPT CallbackList<> onSubmit;              ///< confirmed; with a listener, the player may go on typing afterwards
    /// Gets the text so far, the place and the typed character; returns what is put there, which may be nothing.
    std::function<std::string(const std::string& text, int index, const std::string& typed)> validate;

    SCRIPT const std::string& get_text() const { return text; }
    SCRIPT void set_text(std::string to);
    SCRIPT bool get_isFocused() const { return isSelected; }
    SCRIPT void MarkAll();  ///< what is typed next takes the place of all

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
    void Type(const std::string& typed);
    void Erase(size_t from, size_t to);
    /// With `marks`, what lies between there and where the marking began becomes marked.
    void MoveCaret(size_t to, bool marks = false);
    std::string get_marked() const;
    void UseClipboard();
    void Show();
    void ShowWindow();
    void ShowCaret();
    void ShowMarked();
    /// Where the writing mark stands before this byte of the text: its upper end, around the label's pivot.
    Vector2 PlaceOf(size_t index) const;
    /// Between the bytes of the text and of what is seen of it.
    size_t ToSeen(size_t index) const;
    size_t FromSeen(size_t index) const;

    std::string text;
    size_t caret = 0;         // before this byte
    size_t markedFrom = 0;    // the other end of what is marked; the same: nothing
    std::string seen;         // the whole line, with what an input method still composes
    size_t first = 0;         // byte of it that the label begins with
    std::string composition;  // stands before the writing mark
    Ref<Rectangle> mark, marked;
    float blink = 0, repeatIn = 0, clickedAt = -1;
};

}  // namespace brawl::engine
