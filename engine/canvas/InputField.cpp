#include "engine/canvas/InputField.h"

#include <SDL2/SDL.h>

#include <algorithm>

#include "engine/canvas/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Time.h"
#include "engine/types/Letters.h"

namespace brawl::engine {

static size_t CountCharacters(std::string_view text) {
    size_t count = 0;
    for (size_t index = 0; index < text.size(); ++count) TakeCharacter(text, index);
    return count;
}

void InputField::Enabled() {
    Selectable::Enabled();
    Show();
}

void InputField::set_text(std::string to) {
    if (to == text) return;
    text = std::move(to);
    caret = text.size();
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
    text.erase(from, to - from);
    MoveCaret(from);
    onValueChanged(text);
}

void InputField::MoveCaret(size_t to) {
    caret = to;
    blink = 0;
    Show();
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
    Show();
    onEndEdit(text);
}

void InputField::OnPointerClick(PointerEventRef event) {
    Select();
    if (!label) return;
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

    bool control = Input::IsHeld(Key::LeftControl) || Input::IsHeld(Key::RightControl);
    if (control && Input::WasPressed(Key::V) && SDL_HasClipboardText()) {
        char* pasted = SDL_GetClipboardText();
        std::string copy = pasted;
        SDL_free(pasted);
        Type(copy);
    }
    if (control && Input::WasPressed(Key::C) && !isPassword) SDL_SetClipboardText(text.c_str());
    if (Input::WasPressed(Key::Home)) MoveCaret(0);
    if (Input::WasPressed(Key::End)) MoveCaret(text.size());

    // Held keys repeat.
    bool held = false, acts = false;
    repeatIn -= Time::get_unscaledDeltaTime();
    for (Key key : {Key::Backspace, Key::Delete, Key::LeftArrow, Key::RightArrow}) {
        held |= Input::IsHeld(key);
        acts |= Input::WasPressed(key);
    }
    if (!held || (!acts && repeatIn > 0)) return;
    repeatIn = acts ? 0.4f : 0.04f;
    if (Input::IsHeld(Key::Backspace)) Erase(BeginOfLetter(text, caret), caret);
    if (Input::IsHeld(Key::Delete)) Erase(caret, EndOfLetter(text, caret));
    if (Input::IsHeld(Key::LeftArrow)) MoveCaret(BeginOfLetter(text, caret));
    if (Input::IsHeld(Key::RightArrow)) MoveCaret(EndOfLetter(text, caret));
}

void InputField::LateUpdate() {
    Selectable::LateUpdate();
    ShowCaret();
}

void InputField::ShowCaret() {
    blink += Time::get_unscaledDeltaTime();
    bool isSeen = isSelected && label && static_cast<int>(blink * 2) % 2 == 0;
    if (!mark) {
        if (!isSeen) return;
        Ref<SceneObject> object = Scene::New("Caret", label->get_object());
        object->set_localScale(Vector3::one);
        mark = object->AddComponent<Rectangle>();
        auto image = object->AddComponent<Image>();
        image->color = label->color;
        image->catchesPointer = false;
    }
    mark->get_object()->SetActive(isSeen);
    if (!isSeen) return;
    size_t index = ToSeen(caret) + composition.size() - (isMultiLine ? 0 : first);
    Vector2 top = label->get_layoutOrigin() + label->get_layout().GetCaret(index);
    mark->sizeDelta = {2, label->fontSize * 1.2f};
    mark->pivot = {0.5f, 1};
    Rect rect = label->get_rectangle()->get_rect();
    mark->anchorMin = mark->anchorMax = {0, 0};
    mark->anchoredPosition = top - Vector2(rect.x, rect.y);
    auto corners = mark->get_worldCorners();
    Input::SetTextPlace({corners[0].x, corners[0].y, corners[2].x - corners[0].x, corners[2].y - corners[0].y});
}

}  // namespace brawl::engine
