#pragma once
#include "game/social_ui/core/UmboUIPanel.h"

namespace brawl::engine {
class Rectangle;
}

namespace brawl {

/// A line that rises to its place and vanishes.
class TipsObject {
public:
    explicit TipsObject(const Ref<SceneObject>& line);
    void StartPlay(const std::string& content, float speed);
    void EndPlay();
    void SetTargetPosition(float posY);
    void OnUpdate();

    float lastPlayTime = 0;  ///< real seconds; when it was started or stopped
    bool isPlaying = false;

private:
    Ref<SceneObject> m_tweenObject;
    Ref<engine::Rectangle> m_rtObject;
    Ref<engine::Text> m_textUI;
    float m_targetPosY = 0;
    float m_moveSpeed = 5;
};

/// Shows the lobby's short notices, up to three at a time; the newest stands lowest. Further ones aren't shown.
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
