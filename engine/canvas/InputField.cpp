#include "engine/canvas/InputField.h"

#include <SDL2/SDL.h>

#include <algorithm>

#include "engine/canvas/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Time.h"

namespace brawl::engine {

namespace {

bool IsInside(char byte) { return (static_cast<unsigned char>(byte) & 0xc0) == 0x80; }  // of a longer character

size_t CountCharacters(const std::string& text) {
    return static_cast<size_t>(std::count_if(text.begin(), text.end(), [](char byte) { return !IsInside(byte); }));
}

}  // namespace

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

size_t InputField::Before(size_t index) const {
    while (index > 0 && IsInside(text[--index])) {
    }
    return index;
}

size_t InputField::After(size_t index) const {
    if (index < text.size()) ++index;
    while (index < text.size() && IsInside(text[index])) ++index;
    return index;
}

void InputField::Show() {
    if (label) {
        label->richText = false;
        label->text = isPassword ? std::string(CountCharacters(text), '*') : text;
    }
    if (placeholder) placeholder->set_enabled(text.empty());
}

void InputField::Type(const std::string& typed) {
    for (size_t i = 0; i < typed.size();) {
        size_t end = i + 1;
        while (end < typed.size() && IsInside(typed[end])) ++end;
        std::string character = typed.substr(i, end - i);
        i = end;
        if (character == "\n" && !isMultiLine) continue;
        if (characterLimit > 0 && static_cast<int>(CountCharacters(text)) >= characterLimit) break;
        if (validate) character = validate(text, static_cast<int>(caret), character);
        text.insert(caret, character);
        MoveCaret(caret + character.size());
    }
    Show();
    onValueChanged(text);
}

void InputField::Erase(size_t from, size_t to) {
    if (from == to) return;
    text.erase(from, to - from);
    MoveCaret(from);
    Show();
    onValueChanged(text);
}

void InputField::MoveCaret(size_t to) {
    caret = to;
    blink = 0;
}

void InputField::OnSelect() {
    Selectable::OnSelect();
    MoveCaret(text.size());
    SDL_StartTextInput();
}

void InputField::OnDeselect() {
    Selectable::OnDeselect();
    SDL_StopTextInput();
    onEndEdit(text);
}

void InputField::OnPointerClick(PointerEventRef event) {
    Select();
    if (!label || isPassword) return;
    Vector2 place = label->get_rectangle()->ScreenToLocal(event->position) - label->get_layoutOrigin();
    MoveCaret(std::min(label->get_layout().FindCharacter(place), text.size()));
}

void InputField::OnSubmit() {
    if (isMultiLine)
        Type("\n");
    else if (Ref<EventSystem> events = EventSystem::get_current())
        events->set_selected(nullptr);
}

void InputField::OnUpdateSelected() {
    if (!get_isInteractable()) return;
    if (const std::string& typed = Input::get_text(); !typed.empty()) Type(typed);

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
    if (Input::IsHeld(Key::Backspace)) Erase(Before(caret), caret);
    if (Input::IsHeld(Key::Delete)) Erase(caret, After(caret));
    if (Input::IsHeld(Key::LeftArrow)) MoveCaret(Before(caret));
    if (Input::IsHeld(Key::RightArrow)) MoveCaret(After(caret));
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
    size_t index = isPassword ? CountCharacters(text.substr(0, caret)) : caret;
    Vector2 top = label->get_layoutOrigin() + label->get_layout().GetCaret(index);
    mark->sizeDelta = {2, label->fontSize * 1.2f};
    mark->pivot = {0.5f, 1};
    Rect rect = label->get_rectangle()->get_rect();
    mark->anchorMin = mark->anchorMax = {0, 0};
    mark->anchoredPosition = top - Vector2(rect.x, rect.y);
}

}  // namespace brawl::engine
