#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class LowPassFilter;
}

namespace brawl {

/// A track of the playlist, or a sound of the menus.
struct SCRIPT MusicClip {
    SCRIPT Ref<AudioClip> clip;
    SCRIPT float volume = 1;
    SCRIPT float pitch = 1;  ///< only used for sounds of the menus
};

/// Plays the music and the sounds of the menus. Special songs can be played in addition to the playlist.
class SCRIPT MusicHandler : public Component {
public:
    SCRIPT static Ref<MusicHandler> get_Instance();

    /// The playlist. It always starts with the first track, and plays the others in random order.
    SCRIPT std::vector<MusicClip> myMusic;
    SCRIPT std::vector<MusicClip> uiEffect;  ///< the sounds of the menus; PlayerUISoundEffect plays one of them
    SCRIPT Ref<AudioSource> specialAu;
    SCRIPT Ref<AudioSource> specialAu2;
    SCRIPT Ref<AudioSource> uiSoundEffect;
    /// Frequencies in hertz above which the music is attenuated, in the home scene and during a match.
    SCRIPT float menuLoadPassFilterCutoffFrequency = 600;
    SCRIPT float fightLoadPassFilterCutoffFrequency = 22000;

    void Created() override;
    void Update() override;

    /// Selects the first track and shuffles the others. StartMusic plays it.
    SCRIPT void RestMusic();
    SCRIPT void StartMusic();
    /// Reduces the volume of the music. Call this in each frame until it returns true, which means that the music is
    /// silent.
    SCRIPT bool FadeOutVolume();
    /// Plays a song from its beginning, in addition to the playlist. "audioSourceID" is 0 for specialAu and 1 for
    /// specialAu2. A song on the other source fades out. If "fadeType" is 0, the playlist slows down and stops.
    SCRIPT void PlaySpecialSong(Ref<AudioClip> clip, int fadeType, int audioSourceID);
    SCRIPT void StopPlayingSpecialSong();
    SCRIPT void PlayerUISoundEffect(int index);

private:
    static void RandomizeArray(std::vector<MusicClip>& clips);
    void PlayNext();
    void SpecialSongUpdate();

    static Ref<MusicHandler> instance;
    Ref<AudioSource> au;
    Ref<engine::LowPassFilter> lowPassFilter;
    int currntSong = 0;
    bool hasStarted = false;
    int fadeOutType = 0;
    bool isPlayingSpecial1 = false, isPlayingSpecial2 = false;
};

/// Plays a sound of the menus, for the buttons of templates.
class UISound : public Component {
public:
    void PlaySound(int index);
};

}  // namespace brawl
