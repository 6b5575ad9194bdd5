#pragma once
#include <array>

#include "game/Engine.h"

namespace brawl {

namespace engine {
class InputField;
class TextAsset;
class TextRenderer;
}  // namespace engine

class CodeAnimation;
class CodeStateAnimation;
class NetworkPlayer;

/// What players of an online match say: Return opens a line to type, and a bubble over the fighter shows what it says
/// for as long as it takes to read. Scripts take the line from the field to the others.
class SCRIPT ChatManager : public Component {
public:
    SCRIPT static bool isTyping;  ///< the player of this device

    Ref<AudioClip> StartTypeClip, endTypeClip, startBubbleClip, updateBubbleClip;
    Ref<engine::TextAsset> unacceptableWords;  ///< three lines: a group each, which has an answer of its own

    void Created() override;
    void Start() override;
    void Update() override;
    void Disabled() override;

    void StartTyping();
    void StopTyping();
    /// The message, or an apology for one of the words.
    SCRIPT std::string ReplaceUnacceptableWords(const std::string& message);
    /// Does nothing, but can be replaced.
    void SendChatMessage(const std::string& message);
    SCRIPT void Talk(const std::string& t);

private:
    bool IsOwn();
    void Play(const Ref<AudioClip>& clip);
    void CloseField();

    Ref<engine::InputField> chatField;
    Ref<CodeStateAnimation> anim, chatBubbleAnim;
    Ref<CodeAnimation> bobAnim;
    Ref<engine::TextRenderer> text;
    Ref<NetworkPlayer> m_NetworkPlayer;
    float disableChatIn = 0;
};

}  // namespace brawl
