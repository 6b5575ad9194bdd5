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

/// Lets players chat in an online match. Return opens the input field. A speech bubble above the fighter shows the
/// message for as long as it takes to read it. Scripts read the message from the input field and send it to the other
/// players.
class SCRIPT ChatManager : public Component {
public:
    SCRIPT static bool isTyping;  ///< whether the local player is typing

    Ref<AudioClip> StartTypeClip, endTypeClip, startBubbleClip, updateBubbleClip;
    Ref<engine::TextAsset> unacceptableWords;  ///< three lines, each with words that get the same replacement

    void Created() override;
    void Start() override;
    void Update() override;
    void Disabled() override;

    void StartTyping();
    void StopTyping();
    /// Returns the message, or an apology if it contains an unacceptable word.
    SCRIPT std::string ReplaceUnacceptableWords(const std::string& message);
    /// Does nothing, because a script sends the message. Patches can replace this method.
    void SendChatMessage(const std::string& message);
    SCRIPT void Talk(const std::string& message);

private:
    bool BelongsToLocalPlayer();
    void PlaySound(const Ref<AudioClip>& clip);
    void CloseInputField();

    Ref<engine::InputField> chatField;
    Ref<CodeStateAnimation> anim, chatBubbleAnim;  // animations of the input field and of the speech bubble
    Ref<CodeAnimation> bobAnim;
    Ref<engine::TextRenderer> text;
    Ref<NetworkPlayer> m_NetworkPlayer;
    float disableChatIn = 0;  // seconds until the speech bubble disappears
};

/// Has no effect. Templates may contain this component.
class ChatHandler : public Component {};

}  // namespace brawl
