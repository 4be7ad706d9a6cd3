// Plays the game's sounds: sources in the world with their loudness and side, and the plain sounds of the UI. When
// there are many, only the loudest are played. Music fades in and out. A sound is played to its end even when its
// source begins another one. Files are decoded on another thread. Internal to the window.
#pragma once

#include <SDL.h>
#include <SDL_mixer.h>

#include <atomic>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/audio/AudioSource.h"
#include "engine/thread/ThreadPool.h"

namespace engine {

class SoundPlayer {
public:
    // Stays silent, and says so in the log, when there is no sound device.
    SoundPlayer();
    ~SoundPlayer();
    SoundPlayer(const SoundPlayer&) = delete;
    SoundPlayer& operator=(const SoundPlayer&) = delete;

    // Has to be called once a frame: starts, changes and stops sounds as the game wants them now.
    void Update();
    void Pause(bool paused);
    // Called when the sound device is gone, as when the desktop's sound server starts anew: opens a device again as
    // soon as there is one.
    void CloseDeviceAndReopenLater();

    // A sound that is playing now, for tests.
    struct PlayingSound {
        const AudioClip* clip;
        int volume;  // 0 to 128
    };
    std::vector<PlayingSound> PlayingSounds() const;

private:
    // The samples of a clip; null until they are decoded, or for good when the file is broken.
    struct DecodedClip {
        ~DecodedClip() { Mix_FreeChunk(samples); }
        std::atomic<Mix_Chunk*> samples = nullptr;
    };
    struct CachedClip {
        std::shared_ptr<DecodedClip> decoded;
        uint64_t usedAt = 0;
    };
    // A sound that the game plays in this frame.
    struct Sound {
        const void* source;
        const Ptr<AudioClip>* clip;
        double begunAt;
        AudioSource::StereoLevel stereoLevel;
        bool loops;
        bool music;  // loops without a place in the world
    };
    // A sound that is playing, or will be once it is decoded.
    struct Channel {
        const void* source = nullptr;  // none = free
        Ptr<const AudioClip> clip = {};
        double begunAt = 0;
        std::shared_ptr<DecodedClip> decoded;
        AudioSource::StereoLevel stereoLevel = {};
        float fadeLevel = 0;  // of its loudness: below 1 while it fades in or out
        bool started = false, loops = false, music = false;
        bool ringsOut = false;  // its source has begun another sound, but this one goes on to its end
        bool wanted = false;    // in this frame

        bool Plays(const Sound& sound) const {
            return source == sound.source && clip == *sound.clip && begunAt == sound.begunAt;
        }
    };

    bool OpenDevice();
    void CloseDevice();
    void CollectPlayingSounds();
    std::shared_ptr<DecodedClip> FindOrStartDecoding(const AudioClip& clip);
    bool HasSourceChangedSound(const Channel& channel) const;
    Channel* ChooseChannel(const Sound& sound);
    void TryAssignChannel(const Sound& sound);
    // Returns the seconds in which a channel fades out when it is no longer wanted.
    float FadeOutSeconds(const Channel& channel) const;
    // Sets a channel's loudness and side for this frame, `secondsPassed` after the last one, and starts or frees it.
    void UpdateChannel(Channel& channel, float secondsPassed);

    std::vector<Channel> channels_;  // empty without a sound device
    double retryAt_ = 0;             // time of the next try to open a device, after one was lost; 0 = none
    std::vector<Sound> sounds_;
    double updatedAt_ = 0;
    // The keys are hashes of the files' content, since each map has clips of its own.
    std::unordered_map<size_t, CachedClip> cachedClips_;
    std::unique_ptr<ThreadPool> decoder_;
};

}  // namespace engine
