#pragma once
#include "engine/canvas/PointerEvents.h"
#include "engine/types/Callback.h"
#include "game/Engine.h"

namespace brawl {

namespace engine {
class Toggle;
}

/// Calls script callbacks for the user interface events of an object. If the object is inside a scroll view, dragging
/// scrolls the view, and `onDrag` and `onEndDrag` aren't called. The mouse wheel also scrolls the view, unless
/// `onScroll` is set.
class SCRIPT EventTriggerListener : public Component,
                                    public engine::PointerClick,
                                    public engine::PointerPress,
                                    public engine::PointerHover,
                                    public engine::PointerDrag,
                                    public engine::PointerScroll,
                                    public engine::Selection {
public:
    /// Called with the listener's object and the pointer event. There is no event for `onEnable` and `onDisable`.
    using Listener = engine::Callback<Ref<SceneObject>, std::shared_ptr<engine::PointerEvent>>;

    SCRIPT Listener onClick, onDown, onEnter, onExit, onUp;
    SCRIPT Listener onBeginDrag, onDrag, onEndDrag;
    SCRIPT Listener onSelect, onUpdateSelect, onDeselect, onScroll;
    SCRIPT Listener onEnable, onDisable;

    /// Returns the listener of an object, and creates it if necessary.
    SCRIPT static Ref<EventTriggerListener> Get(Ref<SceneObject> object);
    SCRIPT static void Remove(Ref<SceneObject> object);
    SCRIPT static void AddToggleListener(Ref<engine::Toggle> toggle, engine::Callback<bool> onChange);

    void Enabled() override;
    void Disabled() override;
    SCRIPT void OnPointerClick(engine::PointerEventRef event) override;
    SCRIPT void OnPointerDown(engine::PointerEventRef event) override;
    SCRIPT void OnPointerUp(engine::PointerEventRef event) override;
    SCRIPT void OnPointerEnter(engine::PointerEventRef event) override;
    SCRIPT void OnPointerExit(engine::PointerEventRef event) override;
    SCRIPT void OnBeginDrag(engine::PointerEventRef event) override;
    SCRIPT void OnDrag(engine::PointerEventRef event) override;
    SCRIPT void OnEndDrag(engine::PointerEventRef event) override;
    SCRIPT void OnScroll(engine::PointerEventRef event) override;
    SCRIPT void OnSelect() override;
    SCRIPT void OnDeselect() override;
    SCRIPT void OnUpdateSelected() override;

private:
    void CallListener(const Listener& listener, const engine::PointerEventRef& event);

    // --- Only for external scripts and patches
    // Functions that change the opacity of an image
    void RecordInitA();
    void InteractionColorA(Ref<SceneObject> gameObject, float alpha);
    void InteractionColorAForScroll(Ref<SceneObject> gameObject, float alpha);

    float alpha = 0.5f;  // opacity of the image before it was pressed
};

}  // namespace brawl
