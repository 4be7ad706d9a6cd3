// Makes the game's sounds heard: sources in the world with their loudness and side, and the plain sounds of the UI. Of
// a crowd only the loudest are heard, and music comes and goes softly. A sound is heard to its end also when its source
// begins another one. Files are decoded on another thread. Internal to the window.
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
    // Stays silent, and says so in the log, when there is nothing to play on.
    SoundPlayer();
    ~SoundPlayer();
    SoundPlayer(const SoundPlayer&) = delete;
    SoundPlayer& operator=(const SoundPlayer&) = delete;

    // Once a frame: brings what is heard in line with the game.
    void Update();
    void Pause(bool away);
    // The device is gone, as when the desktop's sound server starts anew: opens it again as soon as there is one.
    void Reopen();

    // What is heard now, for tests.
    struct Heard {
        const AudioClip* clip;
        int volume;  // 0 to 128
    };
    std::vector<Heard> Playing() const;

private:
    // The samples of a clip; none until they are worked out, or for good when the file is broken.
    struct Decoded {
        ~Decoded() { Mix_FreeChunk(samples); }
        std::atomic<Mix_Chunk*> samples = nullptr;
    };
    struct Known {
        std::shared_ptr<Decoded> decoded;
        uint64_t usedAt = 0;
    };
    // What the game plays in this frame.
    struct Sound {
        const void* source;
        const Ptr<AudioClip>* clip;
        double begun;
        AudioSource::Heard heard;
        bool loops;
        bool music;  // loops without a place in the world
    };
    // One sound that is heard, or will be once it is decoded.
    struct Channel {
        const void* source = nullptr;  // none = free
        Ptr<const AudioClip> clip = {};
        double begun = 0;
        std::shared_ptr<Decoded> decoded;
        AudioSource::Heard heard = {};
        float share = 0;  // of its loudness; less while it comes and goes
        bool started = false, loops = false, music = false;
        bool ringsOut = false;  // its source has begun another sound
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
    // How long one that is no longer wanted takes to fall silent.
    float FadeOf(const Channel& channel) const;
    // Plays a channel as it is to be heard now, `passed` seconds after the last frame.
    void Settle(Channel& channel, float passed);

    std::vector<Channel> channels_;  // empty without a sound device
    double opensAt_ = 0;             // the next try, after one was lost; 0 = none
    std::vector<Sound> sounds_;
    double updatedAt_ = 0;
    std::unordered_map<size_t, Known> known_;  // by what is in the file: each map brings clips of its own
    std::unique_ptr<ThreadPool> decoder_;
};

}  // namespace engine
