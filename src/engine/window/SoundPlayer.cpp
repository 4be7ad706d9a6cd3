#include "engine/window/SoundPlayer.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "engine/audio/PlainSounds.h"
#include "engine/base/Find.h"
#include "engine/base/Log.h"
#include "engine/object/Runtime.h"

namespace engine {
namespace {

constexpr int channelCount = 48;
// What is heard at once; the channels beyond are for what begins while others end.
constexpr int mostTogether = 32, mostAlike = 4;
constexpr float faintest = 0.005f;
constexpr double latestStart = 0.25;  // seconds
constexpr float fadeTime = 0.8f;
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

// The loudest first.
void SoundPlayer::Collect() {
    sounds_.clear();
    auto& plain = Shared<PlainSounds>();
    double now = Runtime::Current().Time().unscaledTime;
    for (const auto& sound : plain.Playing()) {
        double age = sound.clip->Length() - (sound.endsAt - now);
        sounds_.push_back({&plain, sound.number, &sound.clip, {sound.volume, 0}, age, false, false});
    }
    for (const AudioSource* source : AudioSource::All()) {
        if (!source->IsPlaying()) continue;
        sounds_.push_back({source, source->Plays(), &source->Playing(), source->HeardNow(), source->PlayedFor(),
                           source->loops, source->loops && source->spatialBlend <= 0});
    }
    std::ranges::stable_sort(sounds_, std::greater(), [](const Sound& sound) { return sound.heard.volume; });
}

SoundPlayer::Channel* SoundPlayer::FindChannel(const Sound& sound) {
    auto find = [&](auto&& fits) { return FindIf(channels_, fits); };
    const AudioClip* clip = sound.clip->Get();
    if (Channel* own = find([&](const Channel& channel) {
            return channel.source == sound.source && channel.play == sound.play && channel.clip == clip;
        }))
        return own;
    // The next map may have the music of the last one: it goes on.
    if (Channel* left = !sound.music ? nullptr : find([&](const Channel& channel) {
            return channel.music && !channel.wanted && channel.clip == clip;
        }))
        return left;
    // It would begin when it is half over.
    if (!sound.loops && sound.age > latestStart) return nullptr;
    Channel* free = find([](const Channel& channel) { return !channel.source; });
    if (free) *free = {.clip = clip, .decoded = Find(*sound.clip), .loops = sound.loops, .music = sound.music};
    return free;
}

void SoundPlayer::Follow(const Sound& sound) {
    if (sound.heard.volume < faintest) return;
    auto together = std::ranges::count_if(channels_, [](const Channel& channel) { return channel.wanted; });
    auto alike = std::ranges::count_if(
        channels_, [&](const Channel& channel) { return channel.wanted && channel.clip == sound.clip->Get(); });
    if (together >= mostTogether || alike >= mostAlike) return;
    Channel* channel = FindChannel(sound);
    if (!channel) return;
    channel->source = sound.source;
    channel->play = sound.play;
    channel->heard = sound.heard;
    channel->wanted = true;
}

void SoundPlayer::Settle(Channel& channel, float passed) {
    if (!channel.source) return;
    auto number = static_cast<int>(&channel - channels_.data());
    float change = channel.music ? passed / fadeTime : 1;
    channel.share = Clamp(channel.share + (channel.wanted ? change : -change), 0, 1);
    if (!channel.wanted && channel.share <= 0) {
        Mix_HaltChannel(number);
        channel = {};
        return;
    }
    Mix_Volume(number, static_cast<int>(Clamp(channel.heard.volume, 0, 1) * channel.share * MIX_MAX_VOLUME + 0.5f));
    // A sound from one side still reaches the other ear a little.
    auto ear = [](float away) { return static_cast<uint8_t>(255 * (1 - 0.8f * std::max(away, 0.0f))); };
    Mix_SetPanning(number, ear(channel.heard.side), ear(-channel.heard.side));
    Mix_Chunk* samples = channel.decoded->samples;
    if (channel.started || !samples) return;
    channel.started = true;
    Mix_PlayChannel(number, samples, channel.loops ? -1 : 0);
}

void SoundPlayer::Update() {
    if (channels_.empty()) return;
    Collect();
    for (Channel& channel : channels_) channel.wanted = false;
    for (const Sound& sound : sounds_) Follow(sound);
    double time = Runtime::Current().Time().unscaledTime;
    auto passed = static_cast<float>(time - std::exchange(updatedAt_, time));
    for (Channel& channel : channels_) Settle(channel, passed);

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
