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
    void Pause(bool away);
    // Called when the sound device is gone, as when the desktop's sound server starts anew: opens a device again as
    // soon as there is one.
    void Reopen();

    // A sound that is playing now, for tests.
    struct Heard {
        const AudioClip* clip;
        int volume;  // 0 to 128
    };
    std::vector<Heard> Playing() const;

private:
    // The samples of a clip; null until they are decoded, or for good when the file is broken.
    struct Decoded {
        ~Decoded() { Mix_FreeChunk(samples); }
        std::atomic<Mix_Chunk*> samples = nullptr;
    };
    struct Known {
        std::shared_ptr<Decoded> decoded;
        uint64_t usedAt = 0;
    };
    // A sound that the game plays in this frame.
    struct Sound {
        const void* source;
        const Ptr<AudioClip>* clip;
        double begun;
        AudioSource::Heard heard;
        bool loops;
        bool music;  // loops without a place in the world
    };
    // A sound that is playing, or will be once it is decoded.
    struct Channel {
        const void* source = nullptr;  // none = free
        Ptr<const AudioClip> clip = {};
        double begun = 0;
        std::shared_ptr<Decoded> decoded;
        AudioSource::Heard heard = {};
        float share = 0;  // of its loudness: below 1 while it fades in or out
        bool started = false, loops = false, music = false;
        bool ringsOut = false;  // its source has begun another sound, but this one goes on to its end
        bool wanted = false;    // in this frame

        bool Plays(const Sound& sound) const {
            return source == sound.source && clip == *sound.clip && begun == sound.begun;
        }
    };

    bool Open();
    void Close();
    void Collect();
    std::shared_ptr<Decoded> Find(const AudioClip& clip);
    bool IsReplaced(const Channel& channel) const;
    Channel* FindChannel(const Sound& sound);
    void Follow(const Sound& sound);
    // Returns the seconds in which a channel fades out when it is no longer wanted.
    float FadeOf(const Channel& channel) const;
    // Sets a channel's loudness and side for this frame, `passed` seconds after the last one, and starts or frees it.
    void UpdateChannel(Channel& channel, float passed);

    std::vector<Channel> channels_;  // empty without a sound device
    double opensAt_ = 0;             // time of the next try to open a device, after one was lost; 0 = none
    std::vector<Sound> sounds_;
    double updatedAt_ = 0;
    std::unordered_map<size_t, Known> known_;  // by a hash of the file's content, since each map has clips of its own
    std::unique_ptr<ThreadPool> decoder_;
};

}  // namespace engine
