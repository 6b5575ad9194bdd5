#include "game/framework/util/TweenImpl.h"

namespace brawl {

void TweenImpl::SetEase(Ref<engine::Tween> t, engine::Ease ease) { t->params.ease = ease; }
void TweenImpl::SetAs(Ref<engine::Tween> t, const engine::TweenParams& param) { t->params = param; }

}  // namespace brawl
