/*
 * Plays the editor's sounds: `Start` subscribes to the level creator, the dialog and the theme
 * buttons, and each listener ends in `Play`.
 */
#include "game/editor/panels/LevelEditorSoundHandler.h"

#include "engine/audio/AudioSource.h"
#include "game/editor/creator/LevelCreator.h"
#include "game/editor/panels/DialougePanelUI.h"
#include "game/editor/panels/EditorPanels.h"

namespace brawl::LevelEditor {

// The dialog and the theme panel publish their instances in `Created`, so subscribing waits until
// `Start`. A source that doesn't exist is skipped.
void LevelEditorSoundHandler::Start() {
    if (Ref<LevelCreator> creator = LevelCreator::get_Instance()) {
        creator->AddOnPlaceAction({this, "place", [this] { PlayRandomClip(m_PlaceSounds); }});
        creator->AddOnDragAction({this, "drag", [this] { PlayRandomClip(m_DragSounds); }});
        creator->AddOnRemoveAction({this, "remove", [this] { PlayRandomClip(m_RemoveSounds); }});
        creator->AddOnToggleChangedAction({this, "toggle", [this] { Play(m_ChangeToggleSound); }});
    }
    if (Ref<DialougePanelUI> questions = DialougePanelUI::get_Instance()) {
        // Also heard after "Cancel" and the "Ok" of a prompt, which share this list.
        questions->AddOnClickAction({this, "ok", [this] { Play(m_OkSound); }});
        questions->AddOnClickedNoAction({this, "no", [this] { Play(m_NoSound); }});
    }
    if (Ref<ThemeButtonsUI> themes = ThemeButtonsUI::get_Instance())
        themes->AddOnThemeChangedAction({this, "theme", [this] { Play(m_ChangeThemeSound); }});
}

void LevelEditorSoundHandler::Play(const Ref<AudioClip>& clip) { GetComponent<AudioSource>()->PlayOneShot(clip); }

void LevelEditorSoundHandler::PlayRandomClip(const std::vector<Ref<AudioClip>>& clips) {
    // Relies on an excluded upper bound: three clips need indices 0 to 2.
    if (!clips.empty()) Play(clips[Random::RangeInt(0, static_cast<int>(clips.size()))]);
}

}  // namespace brawl::LevelEditor
