#pragma once
#include "game/social_ui/core/UmboUIPanel.h"

namespace brawl::engine {
class Rectangle;
}

namespace brawl {

/// One line of text that moves up to its position and disappears after a moment.
class TipsObject {
public:
    explicit TipsObject(const Ref<SceneObject>& line);
    void StartPlay(const std::string& content, float speed);
    void EndPlay();
    void SetTargetPosition(float posY);
    void OnUpdate();

    double lastPlayTime = 0;  ///< when the line last appeared or disappeared, in real seconds
    bool isPlaying = false;

private:
    Ref<SceneObject> m_tweenObject;
    Ref<engine::Rectangle> m_rtObject;
    Ref<engine::Text> m_textUI;
    float m_targetPosY = 0;
    float m_moveSpeed = 5;
};

/// Shows short messages of the lobby, up to three at the same time. The newest is at the bottom. Ignores further
/// messages until a line is free.
class SCRIPT TipsPanel : public UmboUIPanel {
public:
    void Created() override;
    void Update() override;
    void Destroyed() override;

    void ShowTips(const std::string& content);

private:
    std::vector<TipsObject> tipsPool;
};

}  // namespace brawl
