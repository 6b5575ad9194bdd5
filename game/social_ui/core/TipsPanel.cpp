/*
 * Shows short lobby messages in a pool of three reusable lines. UmboChat::ActionShowTips leads to
 * ShowTips, which starts a free line and gives the visible lines new target heights. Update then
 * moves them and hides those whose time is over.
 */
#include "game/social_ui/core/TipsPanel.h"

#include "engine/canvas/Text.h"
#include "game/lobby/models/UmboChat.h"
#include "game/social_ui/core/FindChild.h"

namespace brawl {

// A line needs 45 / 200 = 0.225 seconds to rise by one place, far less than it stays visible.
static const float kVisibleSeconds = 1.66f, kLineHeight = 45, kSpeed = 200;  // speed: units per second

TipsObject::TipsObject(const Ref<SceneObject>& line)
    : m_tweenObject(line),
      m_rtObject(line->GetComponent<engine::Rectangle>()),
      m_textUI(line->GetComponentInChildren<engine::Text>(true)) {}

// Starts at the bottom again. The target height is still that of the previous message until
// ShowTips sets a new one.
void TipsObject::StartPlay(const std::string& content, float speed) {
    m_tweenObject->SetActive(true);
    m_rtObject->anchoredPosition = {};
    m_textUI->text = content;
    m_moveSpeed = speed;
    lastPlayTime = Time::get_unscaledTime();
    isPlaying = true;
}

void TipsObject::EndPlay() { m_tweenObject->SetActive(false); }
void TipsObject::SetTargetPosition(float posY) { m_targetPosY = posY; }

void TipsObject::OnUpdate() {
    // Unscaled time keeps tips moving and disappearing when the game time is slowed or paused.
    if (Time::get_unscaledTime() > lastPlayTime + kVisibleSeconds) {
        lastPlayTime = Time::get_unscaledTime();
        isPlaying = false;
    }
    // Lines only move up. The last step can pass the target by less than one frame's movement.
    if (isPlaying && m_rtObject->anchoredPosition.y < m_targetPosY)
        m_rtObject->anchoredPosition.y += Time::get_unscaledDeltaTime() * m_moveSpeed;
}

void TipsPanel::Created() {
    auto lineTemplate = FindChild<SceneObject>(get_object(), "bg/tween");
    lineTemplate->SetActive(false);
    for (int i = 0; i < 3; ++i) tipsPool.emplace_back(Scene::Copy(lineTemplate, lineTemplate->get_parent()));
    UmboChat::ActionShowTips.Add([this](const std::string& content) { ShowTips(content); }, this);
}

// The listener captures this panel, so it must be removed before the panel is gone.
void TipsPanel::Destroyed() { UmboChat::ActionShowTips.Remove(this); }

void TipsPanel::ShowTips(const std::string& content) {
    auto freeLine =
        std::find_if(tipsPool.begin(), tipsPool.end(), [](const TipsObject& line) { return !line.isPlaying; });
    if (freeLine == tipsPool.end()) return;
    freeLine->StartPlay(content, kSpeed);
    // If C is free in [A, B, C], the result is [C, A, B]. After this, freeLine no longer points to
    // the new tip.
    std::rotate(tipsPool.begin(), freeLine, freeLine + 1);  // so that the newest tip comes first
    float height = 0;
    for (TipsObject& line : tipsPool) {
        if (!line.isPlaying) continue;
        // Three visible lines get the heights 0, 45 and 90, from newest to oldest.
        line.SetTargetPosition(height);
        height += kLineHeight;
    }
}

void TipsPanel::Update() {
    for (TipsObject& line : tipsPool) {
        if (!line.isPlaying) continue;
        line.OnUpdate();
        if (!line.isPlaying) line.EndPlay();
    }
}

}  // namespace brawl
