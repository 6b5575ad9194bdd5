/*
 * Holds the sound clips of the level editor and plays them when the player edits the level or
 * answers a dialog.
 */
#pragma once
#include "game/Engine.h"

namespace brawl::LevelEditor {

class LevelEditorSoundHandler : public Component {
public:
    std::vector<Ref<AudioClip>> m_PlaceSounds, m_DragSounds, m_RemoveSounds;
    Ref<AudioClip> m_ChangeThemeSound, m_ChangeToggleSound, m_OkSound, m_NoSound;

    void Start() override;

private:
    void Play(const Ref<AudioClip>& clip);
    void PlayRandomClip(const std::vector<Ref<AudioClip>>& clips);
};

}  // namespace brawl::LevelEditor
