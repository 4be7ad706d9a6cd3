#include "engine/window/SoundPlayer.h"

#include <algorithm>

#include "engine/audio/PlainSounds.h"
#include "engine/base/Log.h"
#include "engine/object/Runtime.h"

namespace engine {
namespace {

constexpr int channelCount = 48;
constexpr int samplesPerBlock = 1024;
constexpr uint64_t keptMilliseconds = 60'000;

}  // namespace

SoundPlayer::SoundPlayer() {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0 ||
        Mix_OpenAudio(MIX_DEFAULT_FREQUENCY, MIX_DEFAULT_FORMAT, MIX_DEFAULT_CHANNELS, samplesPerBlock) != 0) {
        log::Info("no sound: " + std::string(SDL_GetError()));
        return;
    }
    Mix_Init(MIX_INIT_OGG | MIX_INIT_MP3);
    channels_.resize(static_cast<size_t>(Mix_AllocateChannels(channelCount)));
    decoder_ = std::make_unique<ThreadPool>("sounds", 1, 1000);
}

SoundPlayer::~SoundPlayer() {
    if (channels_.empty()) return;
    Mix_HaltChannel(-1);
    decoder_.reset();
    channels_.clear();
    known_.clear();
    Mix_CloseAudio();
    Mix_Quit();
}

void SoundPlayer::Pause(bool away) { away ? Mix_Pause(-1) : Mix_Resume(-1); }

std::shared_ptr<SoundPlayer::Decoded> SoundPlayer::Find(const Ptr<AudioClip>& clip) {
    Known& known = known_[clip.Get()];
    known.usedAt = SDL_GetTicks64();
    if (known.decoded) return known.decoded;
    known.clip = clip;
    known.decoded = std::make_shared<Decoded>();
    decoder_->Post([clip, decoded = known.decoded](std::stop_token) {
        const std::string& file = clip->File();
        if (file.empty()) return;
        Mix_Chunk* samples = Mix_LoadWAV_RW(SDL_RWFromConstMem(file.data(), static_cast<int>(file.size())), 1);
        if (!samples) log::Warning("sound " + clip->Name() + " cannot be played: " + Mix_GetError());
        decoded->samples = samples;
    });
    return known.decoded;
}

void SoundPlayer::Follow(const void* source, uint32_t play, const Ptr<AudioClip>& clip, const AudioSource::Heard& heard,
                         bool loops) {
    auto channel = std::find_if(channels_.begin(), channels_.end(),
                                [&](const Channel& c) { return c.source == source && c.play == play; });
    if (channel == channels_.end()) {
        channel = std::find_if(channels_.begin(), channels_.end(), [](const Channel& c) { return !c.source; });
        if (channel == channels_.end()) return;  // more than anybody could tell apart
        *channel = {.source = source, .play = play, .clip = clip.Get(), .decoded = Find(clip)};
    }
    channel->wanted = true;
    auto number = static_cast<int>(channel - channels_.begin());
    Mix_Volume(number, static_cast<int>(Clamp(heard.volume, 0, 1) * MIX_MAX_VOLUME + 0.5f));
    // A sound from one side still reaches the other ear a little.
    auto ear = [](float away) { return static_cast<uint8_t>(255 * (1 - 0.8f * std::max(away, 0.0f))); };
    Mix_SetPanning(number, ear(heard.side), ear(-heard.side));
    Mix_Chunk* samples = channel->decoded->samples;
    if (channel->started || !samples) return;
    channel->started = true;
    Mix_PlayChannel(number, samples, loops ? -1 : 0);
}

void SoundPlayer::Update() {
    if (channels_.empty()) return;
    for (Channel& channel : channels_) channel.wanted = false;
    for (const AudioSource* source : AudioSource::All()) {
        if (source->IsPlaying()) Follow(source, source->Plays(), source->Playing(), source->HeardNow(), source->loops);
    }
    auto& plain = Shared<PlainSounds>();
    for (const auto& sound : plain.Playing()) Follow(&plain, sound.number, sound.clip, {sound.volume, 0}, false);

    for (size_t i = 0; i < channels_.size(); ++i) {
        if (!channels_[i].source || channels_[i].wanted) continue;
        Mix_HaltChannel(static_cast<int>(i));
        channels_[i] = {};
    }
    uint64_t now = SDL_GetTicks64();
    std::erase_if(known_, [&](const auto& entry) {
        return entry.second.usedAt + keptMilliseconds < now && entry.second.decoded.use_count() == 1;
    });
}

std::vector<SoundPlayer::Heard> SoundPlayer::Playing() const {
    std::vector<Heard> playing;
    for (size_t i = 0; i < channels_.size(); ++i) {
        auto number = static_cast<int>(i);
        if (channels_[i].started && Mix_Playing(number)) playing.push_back({channels_[i].clip, Mix_Volume(number, -1)});
    }
    return playing;
}

}  // namespace engine
