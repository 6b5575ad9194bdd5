/*
 * Displays a key's name in the object's text whenever the component is enabled.
 */
#include "engine/canvas/KeyLabel.h"

#include "engine/canvas/Text.h"
#include "engine/input/Input.h"

namespace brawl::engine {

void KeyLabel::Enabled() {
    if (Ref<Text> label = GetComponent<Text>()) label->text = Input::GetKeyLabel(key);
}

}  // namespace brawl::engine
