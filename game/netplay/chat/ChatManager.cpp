/*
 * Runs the chat of one fighter: the input field for the local player, and the speech bubble for
 * any fighter. Return opens the field and, when pressed again, closes it and passes the filtered
 * text to SendChatMessage. Talk is the separate entry for showing a message: it fills the bubble
 * and sets disableChatIn, which Update counts down until the bubble hides. The typing state is
 * shared by all instances, so the code that changes it first checks that the fighter belongs to
 * the local player.
 */
#include "game/netplay/chat/ChatManager.h"

#include <sstream>

#include "engine/assets/TextAsset.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/InputField.h"
#include "engine/input/Input.h"
#include "engine/render/TextRenderer.h"
#include "game/fighter/core/Controller.h"
#include "game/match/flow/GameManager.h"
#include "game/match/menus/OptionsHolder.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/fighters/NetworkPlayer.h"
#include "game/presentation/camera/ScreenshakeHandler.h"
#include "game/presentation/motion/CodeAnimation.h"
#include "game/presentation/motion/CodeStateAnimation.h"
#include "game/presentation/sound/AudioManager.h"

namespace brawl {

using engine::EventSystem;

bool ChatManager::isTyping = false;

void ChatManager::Created() {
    if (!MatchmakingHandler::get_IsNetworkMatch()) set_enabled(false);
    chatBubbleAnim = GetComponent<CodeStateAnimation>();
    bobAnim = GetComponentInChildren<CodeAnimation>();
    text = GetComponentInChildren<engine::TextRenderer>();
    // Tags in a player's message are shown as plain characters instead of changing the text's
    // style.
    text->richText = false;
    m_NetworkPlayer = GetComponentInParent<NetworkPlayer>();
}

void ChatManager::Start() {
    // Without a game manager chatField stays null. BelongsToLocalPlayer then returns false, which
    // keeps Update and Disabled away from the field.
    if (Ref<GameManager> gameManager = GameManager::get_Instance()) chatField = gameManager->chatInputField;
    if (chatField) anim = chatField->GetComponent<CodeStateAnimation>();
}

/// Returns whether this is the fighter of the local player. This device can control several fighters, but the others
/// are bots.
bool ChatManager::BelongsToLocalPlayer() {
    return chatField && m_NetworkPlayer->get_HasLocalControl() &&
           m_NetworkPlayer->GetComponent<Controller>()->get_PlayerActions();
}

void ChatManager::Update() {
    if (BelongsToLocalPlayer() && !EventSystem::get_isDebuggerOpen()) {
        Ref<EventSystem> events = EventSystem::get_current();
        // Escape closes the input field without sending the message
        if (isTyping && events->get_hasHandledBack()) {
            // The text is cleared first, so that StopTyping finds an empty field and plays the end
            // sound instead of sending.
            chatField->set_text("");
            StopTyping();
        }
        // If something else takes the selection while the player types, the field takes it back.
        if (isTyping && events->get_selected() != chatField->get_object())
            events->set_selected(chatField->get_object());
        if (isTyping && engine::Input::get_anyKeyPressed())
            ScreenshakeHandler::Shake(Random::GetPointInUnitSphere() * 0.01f);
        if (engine::Input::WasPressed(engine::Key::Return)) {
            // The chat option is checked only for opening, so a field that is already open can
            // still be closed.
            if (isTyping)
                StopTyping();
            else if (OptionsHolder::chat != 1 && !EventSystem::get_usesKeyboard())
                StartTyping();
        }
    }
    // This part runs for other players' fighters and bots too, because their bubbles also have to
    // disappear.
    disableChatIn -= Time::get_deltaTime();
    if (disableChatIn < 0) chatBubbleAnim->state1 = false;
}

/// Closes the input field. Otherwise it would still receive all keys if the fighter disappears while the player types.
void ChatManager::Disabled() {
    // StopTyping would pass the unfinished message to SendChatMessage, so only the field is
    // closed.
    if (isTyping && BelongsToLocalPlayer()) CloseInputField();
}

void ChatManager::PlaySound(const Ref<AudioClip>& clip) {
    if (clip) AudioManager::PlayOneOf({clip});
}

void ChatManager::StartTyping() {
    PlaySound(StartTypeClip);
    if (Ref<EventSystem> events = EventSystem::get_current()) events->set_selected(chatField->get_object());
    if (anim) anim->state1 = false;
    isTyping = true;
}

void ChatManager::CloseInputField() {
    if (Ref<EventSystem> events = EventSystem::get_current()) events->set_selected(nullptr);
    if (anim) anim->state1 = true;
    isTyping = false;
}

void ChatManager::StopTyping() {
    CloseInputField();
    if (chatField->get_text().empty())
        PlaySound(endTypeClip);
    else
        SendChatMessage(ReplaceUnacceptableWords(chatField->get_text()));
    chatField->set_text("");
}

// Returns the message unchanged, or a fixed sentence in its place if it contains a listed word.
// Each line of the word file belongs to the sentence with the same position in kReplacements, and
// the first match wins.
std::string ChatManager::ReplaceUnacceptableWords(const std::string& message) {
    static constexpr std::array kReplacements = {"Im a bit racist and should feel bad",
                                                 "I should call my mother and apologize",
                                                 "I get angry and say mean things online"};
    if (!unacceptableWords) return message;
    std::string normalized = message;
    for (char& character : normalized) {
        // Matching ignores case and two common digit substitutions: "h3ll0" becomes "HELL0".
        // Listed words therefore match only if they are in capitals and contain neither 3 nor 1.
        character = character == '3'                       ? 'E'
                    : character == '1'                     ? 'I'
                    : character >= 'a' && character <= 'z' ? character - 'a' + 'A'
                                                           : character;
    }
    std::istringstream wordLists(unacceptableWords->get_text());
    std::string wordList, word;
    for (const char* replacement : kReplacements) {
        // A file with fewer than three lines ends the search early, and further lines are ignored.
        if (!std::getline(wordLists, wordList)) break;
        for (std::istringstream words(wordList); words >> word;)
            if (normalized.find(word) != std::string::npos) return replacement;
    }
    return message;
}

void ChatManager::SendChatMessage(const std::string&) {}

void ChatManager::Talk(const std::string& message) {
    // This has to be read before disableChatIn is set again below. It tells an update of an open
    // bubble, which bobs, from a new one.
    bool isVisible = disableChatIn > 0;
    if (isVisible) bobAnim->Play();
    PlaySound(isVisible ? updateBubbleClip : startBubbleClip);
    constexpr float kSecondsPerCharacter = 0.075f, kMinSeconds = 1.5f;
    // Counts UTF-8 characters, not bytes, by skipping continuation bytes. An "é" takes two bytes
    // but adds time for one character.
    auto characterCount =
        std::count_if(message.begin(), message.end(), [](char byte) { return (byte & 0xc0) != 0x80; });
    // A message of 20 characters stays for 20 * 0.075 + 1.5 = 3 seconds. A new message replaces
    // the remaining time instead of adding to it.
    disableChatIn = static_cast<float>(characterCount) * kSecondsPerCharacter + kMinSeconds;
    chatBubbleAnim->state1 = true;
    text->text = message;
    ScreenshakeHandler::Shake(Vector3(0, 0.3f, 0));
}

}  // namespace brawl
