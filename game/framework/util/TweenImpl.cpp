#include "game/framework/util/TweenImpl.h"

namespace brawl {

void TweenImpl::SetEase(Ref<engine::Tween> tween, engine::Ease ease) { tween->params.ease = ease; }
void TweenImpl::SetAs(Ref<engine::Tween> tween, const engine::TweenParams& settings) { tween->params = settings; }

}  // namespace brawl
