#include "engine/scene/Original.h"

#include "engine/scene/Template.h"

namespace brawl::engine {

Ref<SceneObject> Original::get_root() const { return file ? file->get_root() : part; }

}  // namespace brawl::engine
