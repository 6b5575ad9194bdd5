#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class LowPassFilter;
}

namespace brawl {

/// A track of the playlist, or a sound of the interface.
struct SCRIPT MusicClip {
    SCRIPT Ref<AudioClip> clip;
    SCRIPT float volume = 1;
    SCRIPT float pitch = 1;  ///< of interface sounds
};

/// Plays the music: a playlist, special songs over it, and the interface's sounds.
class SCRIPT MusicHandler : public Component {
public:
    SCRIPT static Ref<MusicHandler> get_Instance();

    SCRIPT std::vector<MusicClip> myMusic;  ///< the first one opens every pass, the others follow at random
    SCRIPT std::vector<MusicClip> uiEffect;
    SCRIPT Ref<AudioSource> specialAu;
    SCRIPT Ref<AudioSource> specialAu2;
    SCRIPT Ref<AudioSource> uiSoundEffect;
    SCRIPT float menuLoadPassFilterCutoffFrequency = 600;
    SCRIPT float fightLoadPassFilterCutoffFrequency = 22000;

    void Created() override;
    void Update() override;

    SCRIPT void RestMusic();
    SCRIPT void StartMusic();
    /// A little quieter with every call; true when nothing is heard any more.
    SCRIPT bool FadeOutVolume();
    /// On source 0 or 1. With fade type 0 the music below slows down to a halt.
    SCRIPT void PlaySpecialSong(Ref<AudioClip> clip, int fadeType, int audioSourceID);
    SCRIPT void StopPlayingSpecialSong();
    SCRIPT void PlayerUISoundEffect(int index);

private:
    static void RandomizeArray(std::vector<MusicClip>& clips);
    void PlayNext();
    void SpecialSongUpdate();

    Ref<AudioSource> au;
    Ref<engine::LowPassFilter> lowPassFilter;
    int currntSong = 0;
    bool hasStarted = false;
    int fadeOutType = 0;
    bool isPlayingSpecial1 = false, isPlayingSpecial2 = false;
};

/// For buttons of templates.
class UISound : public Component {
public:
    void PlaySound(int index);
};

}  // namespace brawl
