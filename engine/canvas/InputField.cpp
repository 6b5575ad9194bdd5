#include "engine/canvas/InputField.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <utility>

#include "engine/canvas/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Time.h"
#include "engine/types/Letters.h"

namespace brawl::engine {

static const float kDoubleClick = 0.4f;  // real seconds

static size_t CountCharacters(std::string_view text) {
    size_t count = 0;
    for (size_t index = 0; index < text.size(); ++count) TakeCharacter(text, index);
    return count;
}

void InputField::Enabled() {
    Selectable::Enabled();
    Show();
}

void InputField::Disabled() {
    if (isSelected) SDL_StopTextInput();
    composition.clear();
    Selectable::Disabled();
}

void InputField::set_text(std::string to) {
    if (to == text) return;
    text = std::move(to);
    caret = markedFrom = text.size();
    Show();
    onValueChanged(text);
}

size_t InputField::ToSeen(size_t index) const {
    return isPassword ? CountCharacters(std::string_view(text).substr(0, index)) : index;
}

size_t InputField::FromSeen(size_t index) const {
    if (!isPassword) return std::min(index, text.size());
    size_t at = 0;
    for (size_t i = 0; i < index && at < text.size(); ++i) TakeCharacter(text, at);
    return at;
}

void InputField::Show() {
    seen = isPassword ? std::string(CountCharacters(text), '*') : text;
    seen.insert(ToSeen(caret), composition);
    if (label) {
        label->richText = false;
        if (isMultiLine)
            label->text = seen;
        else
            ShowWindow();
    }
    if (placeholder) placeholder->set_enabled(seen.empty());
}

// As much of a single line as the label has room for, with the writing mark in it.
void InputField::ShowWindow() {
    label->wraps = false;
    label->text = seen;
    const TextLayout& line = label->get_layout();
    float room = label->get_rectangle()->get_width();
    auto place = [&](size_t index) { return line.GetCaret(index).x; };
    size_t mark = isSelected ? ToSeen(caret) + composition.size() : 0;
    first = std::min({first, mark, seen.size()});
    while (first < mark && place(mark) - place(first) > room) first = EndOfLetter(seen, first);
    while (first > 0 && place(seen.size()) - place(BeginOfLetter(seen, first)) <= room)
        first = BeginOfLetter(seen, first);
    size_t end = seen.size();
    while (end > mark && end > first && place(end) - place(first) > room) end = BeginOfLetter(seen, end);
    label->text = seen.substr(first, end - first);
}

void InputField::Type(const std::string& typed) {
    if (markedFrom != caret) Erase(markedFrom, caret);
    for (size_t i = 0; i < typed.size();) {
        size_t begin = i;
        char32_t code = TakeCharacter(typed, i);
        std::string character = typed.substr(begin, i - begin);
        if (code < ' ' && !(code == '\n' && isMultiLine)) continue;
        if (characterLimit > 0 && static_cast<int>(CountCharacters(text)) >= characterLimit) break;
        if (validate) character = validate(text, static_cast<int>(caret), character);
        text.insert(caret, character);
        caret += character.size();
    }
    MoveCaret(caret);
    onValueChanged(text);
}

void InputField::Erase(size_t from, size_t to) {
    if (from == to) return;
    if (from > to) std::swap(from, to);
    text.erase(from, to - from);
    MoveCaret(from);
    onValueChanged(text);
}

void InputField::MoveCaret(size_t to, bool marks) {
    caret = to;
    if (!marks) markedFrom = to;
    blink = 0;
    Show();
}

void InputField::MarkAll() {
    markedFrom = 0;
    MoveCaret(text.size(), true);
}

std::string InputField::get_marked() const {
    return text.substr(std::min(markedFrom, caret), std::max(markedFrom, caret) - std::min(markedFrom, caret));
}

void InputField::OnSelect() {
    Selectable::OnSelect();
    MoveCaret(text.size());
    SDL_StartTextInput();
}

void InputField::OnDeselect() {
    Selectable::OnDeselect();
    SDL_StopTextInput();
    composition.clear();
    markedFrom = caret;
    Show();
    onEndEdit(text);
}

void InputField::OnPointerClick(PointerEventRef event) {
    Select();
    if (!label) return;
    if (Time::get_unscaledTime() - std::exchange(clickedAt, Time::get_unscaledTime()) < kDoubleClick) return MarkAll();
    Vector2 place = label->get_rectangle()->ScreenToLocal(event->position) - label->get_layoutOrigin();
    MoveCaret(FromSeen((isMultiLine ? 0 : first) + label->get_layout().FindCharacter(place)));
}

void InputField::OnSubmit() {
    if (isMultiLine)
        Type("\n");
    else if (!onSubmit.get_empty())
        onSubmit();
    else if (Ref<EventSystem> events = EventSystem::get_current())
        events->set_selected(nullptr);
}

void InputField::OnUpdateSelected() {
    if (!get_isInteractable()) return;
    if (const std::string& typed = Input::get_text(); !typed.empty()) Type(typed);
    if (composition != Input::get_composition()) {
        composition = Input::get_composition();
        Show();
    }
    if (!composition.empty()) return;  // the keys belong to the input method

    if (Input::IsHeld(Key::LeftControl) || Input::IsHeld(Key::RightControl)) UseClipboard();
    bool marks = Input::IsHeld(Key::LeftShift) || Input::IsHeld(Key::RightShift);
    if (Input::WasPressed(Key::Home)) MoveCaret(0, marks);
    if (Input::WasPressed(Key::End)) MoveCaret(text.size(), marks);

    // Held keys repeat.
    bool held = false, acts = false;
    repeatIn -= Time::get_unscaledDeltaTime();
    for (Key key : {Key::Backspace, Key::Delete, Key::LeftArrow, Key::RightArrow}) {
        held |= Input::IsHeld(key);
        acts |= Input::WasPressed(key);
    }
    if (!held || (!acts && repeatIn > 0)) return;
    repeatIn = acts ? 0.4f : 0.04f;
    bool erases = Input::IsHeld(Key::Backspace) || Input::IsHeld(Key::Delete);
    if (markedFrom != caret && erases) return Erase(markedFrom, caret);
    if (Input::IsHeld(Key::Backspace)) Erase(BeginOfLetter(text, caret), caret);
    if (Input::IsHeld(Key::Delete)) Erase(caret, EndOfLetter(text, caret));
    if (Input::IsHeld(Key::LeftArrow)) MoveCaret(BeginOfLetter(text, caret), marks);
    if (Input::IsHeld(Key::RightArrow)) MoveCaret(EndOfLetter(text, caret), marks);
}

/// Without a marked part, all of the text is copied.
void InputField::UseClipboard() {
    auto isPressed = [](const char* letter) { return Input::WasPressed(Input::FindKey(letter)); };
    if (isPressed("A")) MarkAll();
    if (isPressed("V") && SDL_HasClipboardText()) {
        char* pasted = SDL_GetClipboardText();
        std::string copy = pasted;
        SDL_free(pasted);
        Type(copy);
    }
    if (isPassword) return;
    bool cuts = isPressed("X") && markedFrom != caret;
    if (cuts || isPressed("C")) SDL_SetClipboardText((markedFrom == caret ? text : get_marked()).c_str());
    if (cuts) Erase(markedFrom, caret);
}

void InputField::LateUpdate() {
    Selectable::LateUpdate();
    ShowMarked();
    ShowCaret();
}

Vector2 InputField::PlaceOf(size_t index) const {
    size_t at = ToSeen(index) + (index >= caret ? composition.size() : 0), begin = isMultiLine ? 0 : first;
    return label->get_layoutOrigin() +
           label->get_layout().GetCaret(std::clamp(at, begin, begin + label->text.size()) - begin);
}

/// A box over the label that catches nothing; made when it is first seen.
static bool ShowBox(Ref<Rectangle>& box, const char* name, const Text& label, float opacity, bool isSeen) {
    if (!box) {
        if (!isSeen) return false;
        Ref<SceneObject> object = Scene::New(name, label.get_object());
        object->set_localScale(Vector3::one);
        box = object->AddComponent<Rectangle>();
        box->anchorMin = box->anchorMax = {0, 0};
        auto image = object->AddComponent<Image>();
        image->color = label.color;
        image->color.a *= opacity;
        image->catchesPointer = false;
    }
    box->get_object()->SetActive(isSeen);
    return isSeen;
}

void InputField::ShowMarked() {
    if (!label || !ShowBox(marked, "Marked", *label, 0.3f, isSelected && markedFrom != caret)) return;
    Vector2 from = PlaceOf(std::min(markedFrom, caret)), to = PlaceOf(std::max(markedFrom, caret));
    Rect rect = label->get_rectangle()->get_rect();
    if (from.y != to.y) from.x = rect.x, to.x = rect.x + rect.width;  // several lines
    marked->pivot = {0, 1};
    marked->sizeDelta = {to.x - from.x, from.y - to.y + label->fontSize * 1.2f};
    marked->anchoredPosition = from - Vector2(rect.x, rect.y);
}

void InputField::ShowCaret() {
    blink += Time::get_unscaledDeltaTime();
    if (!label || !ShowBox(mark, "Caret", *label, 1, isSelected && static_cast<int>(blink * 2) % 2 == 0)) return;
    Rect rect = label->get_rectangle()->get_rect();
    mark->sizeDelta = {2, label->fontSize * 1.2f};
    mark->pivot = {0.5f, 1};
    mark->anchoredPosition = PlaceOf(caret) - Vector2(rect.x, rect.y);
    auto corners = mark->get_worldCorners();
    Input::SetTextPlace({corners[0].x, corners[0].y, corners[2].x - corners[0].x, corners[2].y - corners[0].y});
}

}  // namespace brawl::engine
