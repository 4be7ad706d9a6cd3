#include "engine/window/SoundPlayer.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <span>
#include <utility>

#include "engine/audio/OneShotSounds.h"
#include "engine/base/Find.h"
#include "engine/base/Log.h"
#include "engine/object/Runtime.h"

namespace engine {
namespace {

constexpr int channelCount = 48;
// The most sounds at once, and the most of one clip. Further channels are for sounds that begin while others fade out.
constexpr int mostTogether = 32, mostAlike = 4;
constexpr float faintest = 0.005f;
constexpr double latestStart = 0.25;  // seconds
// Sounds of one clip that begin within so many seconds are played as one: they would only add up.
constexpr double joinSeconds = 0.05;
constexpr float soundFadeSeconds = 0.15f, musicFadeSeconds = 0.8f;
// Seconds in which the music fades on the way to the next map, which may have the same music.
constexpr float lastMusicFadeSeconds = 6;
constexpr int samplesPerBlock = 1024;
constexpr uint64_t keptMilliseconds = 60'000;
constexpr double betweenTries = 2;  // seconds

// The sounds of a fight can add up to more than a device can play. Loud samples are compressed, since cutting them off
// would crackle.
void CompressLoudSamples(void*, uint8_t* stream, int size) {
    constexpr float loud = 0.7f, room = 1 - loud;
    for (float& sample : std::span(reinterpret_cast<float*>(stream), static_cast<size_t>(size) / sizeof(float))) {
        float over = std::abs(sample) - loud;
        if (over > 0) sample = std::copysign(loud + room * over / (room + over), sample);
    }
}

}  // namespace

SoundPlayer::SoundPlayer() {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0 || !Open()) log::Info("no sound: " + std::string(SDL_GetError()));
}

bool SoundPlayer::Open() {
    if (Mix_OpenAudio(MIX_DEFAULT_FREQUENCY, AUDIO_F32SYS, MIX_DEFAULT_CHANNELS, samplesPerBlock) != 0) return false;
    Mix_Init(MIX_INIT_OGG | MIX_INIT_MP3);
    Mix_SetPostMix(&CompressLoudSamples, nullptr);
    channels_.resize(static_cast<size_t>(Mix_AllocateChannels(channelCount)));
    decoder_ = std::make_unique<ThreadPool>("sounds", 1, 1000);
    return true;
}

SoundPlayer::~SoundPlayer() { Close(); }

void SoundPlayer::Close() {
    if (channels_.empty()) return;
    Mix_HaltChannel(-1);
    decoder_.reset();
    channels_.clear();
    cachedClips_.clear();
    Mix_CloseAudio();
    Mix_Quit();
}

void SoundPlayer::Reopen() {
    Close();
    retryAt_ = Runtime::Current().Time().unscaledTime + betweenTries;
}

void SoundPlayer::Pause(bool away) { away ? Mix_Pause(-1) : Mix_Resume(-1); }

std::shared_ptr<SoundPlayer::DecodedClip> SoundPlayer::FindOrDecode(const AudioClip& clip) {
    const size_t key = std::hash<std::string>()(clip.File());
    CachedClip& known = cachedClips_[key];
    known.usedAt = SDL_GetTicks64();
    if (known.decoded) return known.decoded;
    const auto decoded = known.decoded = std::make_shared<DecodedClip>();
    // The clip may be released meanwhile.
    const bool taken = decoder_->Post([file = clip.File(), name = clip.Name(), decoded](std::stop_token) {
        if (file.empty()) return;
        Mix_Chunk* samples = Mix_LoadWAV_RW(SDL_RWFromConstMem(file.data(), static_cast<int>(file.size())), 1);
        if (!samples) log::Warning("sound " + name + " cannot be played: " + Mix_GetError());
        decoded->samples = samples;
    });
    if (!taken) cachedClips_.erase(key);  // silent now; the next sound of the clip tries again
    return decoded;
}

// Lists all sounds that the game plays now, the loudest first.
void SoundPlayer::Collect() {
    sounds_.clear();
    auto& plain = Shared<OneShotSounds>();
    for (const auto& sound : plain.PlayingSounds()) {
        double begun = sound.endsAt - sound.clip->Length();
        sounds_.push_back({&plain, &sound.clip, begun, {sound.volume, 0}, false, false});
    }
    for (const AudioSource* source : AudioSource::All()) {
        if (!source->IsPlaying()) continue;
        sounds_.push_back({source, &source->CurrentClip(), source->UnscaledStartTime(), source->LevelAtListener(),
                           source->loops, source->loops && source->spatialBlend <= 0});
    }
    std::ranges::stable_sort(sounds_, std::greater(), [](const Sound& sound) { return sound.stereoLevel.volume; });
}

bool SoundPlayer::IsReplaced(const Channel& channel) const {
    bool replaced = false;
    for (const Sound& sound : sounds_) {
        if (sound.source != channel.source) continue;
        if (channel.Plays(sound)) return false;
        replaced = true;
    }
    return replaced;
}

SoundPlayer::Channel* SoundPlayer::FindChannel(const Sound& sound) {
    auto find = [&](auto&& fits) { return FindIf(channels_, fits); };
    if (Channel* own = find([&](const Channel& channel) { return channel.Plays(sound); })) return own;
    if (!sound.loops) {
        // A sound that was too faint when it began, or one too many, isn't started later than `latestStart`.
        if (updatedAt_ - sound.begunAt > latestStart) return nullptr;
        if (Channel* like = find([&](const Channel& channel) {
                return !channel.loops && channel.clip == *sound.clip &&
                       std::abs(channel.begunAt - sound.begunAt) < joinSeconds;
            }))
            return like->wanted ? nullptr : like;
    }
    const auto decoded = FindOrDecode(**sound.clip);
    if (sound.music) {
        // The next map may have the music of the last one: it goes on.
        if (Channel* left = find(
                [&](const Channel& channel) { return channel.music && !channel.wanted && channel.decoded == decoded; }))
            return left;
    }
    Channel* free = find([](const Channel& channel) { return !channel.source; });
    if (free) *free = {.decoded = decoded, .loops = sound.loops, .music = sound.music};
    return free;
}

void SoundPlayer::AssignChannel(const Sound& sound) {
    if (sound.stereoLevel.volume < faintest) return;
    auto together = std::ranges::count_if(channels_, [](const Channel& channel) { return channel.wanted; });
    auto alike = std::ranges::count_if(
        channels_, [&](const Channel& channel) { return channel.wanted && channel.clip == *sound.clip; });
    if (together >= mostTogether || alike >= mostAlike) return;
    Channel* channel = FindChannel(sound);
    if (!channel) return;
    channel->source = sound.source;
    channel->clip = *sound.clip;
    channel->begunAt = sound.begunAt;
    channel->stereoLevel = sound.stereoLevel;
    channel->wanted = true;
}

float SoundPlayer::FadeOutSeconds(const Channel& channel) const {
    if (!channel.music) return soundFadeSeconds;
    bool left = !Contains(AudioSource::All(), channel.source);
    bool followed = std::ranges::any_of(channels_, [](const Channel& other) { return other.music && other.wanted; });
    return left && !followed ? lastMusicFadeSeconds : musicFadeSeconds;
}

void SoundPlayer::UpdateChannel(Channel& channel, float passed) {
    if (!channel.source) return;
    auto number = static_cast<int>(&channel - channels_.data());
    float comes = channel.music ? passed / musicFadeSeconds : 1;
    channel.fadeLevel = Clamp(channel.fadeLevel + (channel.wanted ? comes : -passed / FadeOutSeconds(channel)), 0, 1);
    bool over = channel.ringsOut && !Mix_Playing(number);
    if (over || (!channel.wanted && (channel.fadeLevel <= 0 || !channel.started))) {
        Mix_HaltChannel(number);
        channel = {};
        return;
    }
    Mix_Volume(number,
               static_cast<int>(Clamp(channel.stereoLevel.volume, 0, 1) * channel.fadeLevel * MIX_MAX_VOLUME + 0.5f));
    // A sound from one side still reaches the other ear a little.
    auto ear = [](float away) { return static_cast<uint8_t>(255 * (1 - 0.8f * std::max(away, 0.0f))); };
    Mix_SetPanning(number, ear(channel.stereoLevel.side), ear(-channel.stereoLevel.side));
    Mix_Chunk* samples = channel.decoded->samples;
    if (channel.started || !samples) return;
    channel.started = true;
    Mix_PlayChannel(number, samples, channel.loops ? -1 : 0);
}

void SoundPlayer::Update() {
    const double time = Runtime::Current().Time().unscaledTime;
    if (retryAt_ > 0 && time >= retryAt_) retryAt_ = Open() ? 0 : time + betweenTries;
    if (channels_.empty()) return;
    Collect();
    auto passed = static_cast<float>(time - std::exchange(updatedAt_, time));
    for (Channel& channel : channels_) {
        if (channel.started && !channel.loops && IsReplaced(channel)) channel.ringsOut = true;
        channel.wanted = channel.ringsOut;
    }
    for (const Sound& sound : sounds_) AssignChannel(sound);
    for (Channel& channel : channels_) UpdateChannel(channel, passed);

    uint64_t now = SDL_GetTicks64();
    std::erase_if(cachedClips_, [&](const auto& entry) {
        return entry.second.usedAt + keptMilliseconds < now && entry.second.decoded.use_count() == 1;
    });
}

std::vector<SoundPlayer::PlayingSound> SoundPlayer::Playing() const {
    std::vector<PlayingSound> playing;
    for (size_t i = 0; i < channels_.size(); ++i) {
        auto number = static_cast<int>(i);
        if (channels_[i].started && Mix_Playing(number))
            playing.push_back({channels_[i].clip.Get(), Mix_Volume(number, -1)});
    }
    return playing;
}

}  // namespace engine
