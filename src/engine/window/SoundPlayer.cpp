/*
 * Matches the mixer's channels to the sounds that the game wants in the current frame. Update
 * drives it: it gathers the playing sounds, loudest first, gives them channels, then sets loudness
 * and side and starts, fades or frees the channels. An entry's position in `channels_` is its
 * SDL_mixer channel number, and an empty `channels_` means that no device is open. Files are
 * decoded by a job on `decoder_`, which hands its result over through a shared DecodedClip, so a
 * channel may be taken before its samples exist. Closing and reopening the device discards both
 * channels and cache.
 */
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
constexpr int maxSounds = 32, maxSoundsOfClip = 4;
constexpr float minVolume = 0.005f;
constexpr double maxStartDelaySeconds = 0.25;
// Sounds of one clip that begin within so many seconds are played as one: they would only add up.
constexpr double joinSeconds = 0.05;
constexpr float soundFadeSeconds = 0.15f, musicFadeSeconds = 0.8f;
// Seconds in which the music fades on the way to the next map, which may have the same music.
constexpr float lastMusicFadeSeconds = 6;
constexpr int samplesPerBlock = 1024;
constexpr uint64_t cacheMilliseconds = 60'000;
constexpr double retrySeconds = 2;

// The sounds of a fight can add up to more than a device can play. Loud samples are compressed, since cutting them off
// would crackle.
void CompressLoudSamples(void*, uint8_t* stream, int size) {
    // With these numbers a sample of 1.0 becomes 0.7 + 0.3 * 0.3 / 0.6 = 0.85, and one of 2.0
    // about 0.94. The curve leaves samples up to 0.7 as they are and approaches 1 without a jump.
    // Reading the stream as floats relies on the AUDIO_F32SYS format that OpenDevice asks for.
    constexpr float loud = 0.7f, room = 1 - loud;
    for (float& sample : std::span(reinterpret_cast<float*>(stream), static_cast<size_t>(size) / sizeof(float))) {
        float over = std::abs(sample) - loud;
        if (over > 0) sample = std::copysign(loud + room * over / (room + over), sample);
    }
}

}  // namespace

SoundPlayer::SoundPlayer() {
    // After a failure `channels_` stays empty and `retryAt_` 0, so Update does nothing until
    // CloseDeviceAndReopenLater sets a time.
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0 || !OpenDevice()) log::Info("no sound: " + std::string(SDL_GetError()));
}

bool SoundPlayer::OpenDevice() {
    if (Mix_OpenAudio(MIX_DEFAULT_FREQUENCY, AUDIO_F32SYS, MIX_DEFAULT_CHANNELS, samplesPerBlock) != 0) return false;
    Mix_Init(MIX_INIT_OGG | MIX_INIT_MP3);
    Mix_SetPostMix(&CompressLoudSamples, nullptr);
    // Sized by what the mixer really allocated, since the index of an entry is used as the channel
    // number.
    channels_.resize(static_cast<size_t>(Mix_AllocateChannels(channelCount)));
    decoder_ = std::make_unique<ThreadPool>("sounds", 1, 1000);
    return true;
}

SoundPlayer::~SoundPlayer() { CloseDevice(); }

void SoundPlayer::CloseDevice() {
    // Nothing is open, so a second call, as by the destructor after a lost device, does no harm.
    if (channels_.empty()) return;
    Mix_HaltChannel(-1);
    // The decoder, the channels and the cache go before Mix_CloseAudio: decoding needs the open
    // device's format, and the last owner of a DecodedClip frees its chunk through the mixer.
    decoder_.reset();
    channels_.clear();
    cachedClips_.clear();
    Mix_CloseAudio();
    Mix_Quit();
}

void SoundPlayer::CloseDeviceAndReopenLater() {
    CloseDevice();
    retryAt_ = Runtime::Current().Time().unscaledTime + retrySeconds;
}

void SoundPlayer::Pause(bool paused) { paused ? Mix_Pause(-1) : Mix_Resume(-1); }

std::shared_ptr<SoundPlayer::DecodedClip> SoundPlayer::FindOrStartDecoding(const AudioClip& clip) {
    // Clips with the same bytes get the same key and so share one DecodedClip. ChooseChannel
    // relies on this to recognise the same music in another map.
    const size_t key = std::hash<std::string>()(clip.FileBytes());
    CachedClip& cached = cachedClips_[key];
    cached.usedAt = SDL_GetTicks64();
    if (cached.decoded) return cached.decoded;
    // The cache, the job and the caller hold shares of the same object. The local copy also keeps
    // it alive when the entry is erased below.
    const auto decoded = cached.decoded = std::make_shared<DecodedClip>();
    // The clip may be released meanwhile.
    const bool isAccepted = decoder_->Post([file = clip.FileBytes(), name = clip.Name(), decoded](std::stop_token) {
        if (file.empty()) return;
        Mix_Chunk* samples = Mix_LoadWAV_RW(SDL_RWFromConstMem(file.data(), static_cast<int>(file.size())), 1);
        if (!samples) log::Warning("sound " + name + " cannot be played: " + Mix_GetError());
        // Atomic, because UpdateChannel reads it on another thread. Until this store, or for good
        // after a failure, it reads null and doesn't start the channel.
        decoded->samples = samples;
    });
    if (!isAccepted) cachedClips_.erase(key);  // silent now; the next sound of the clip tries again
    return decoded;
}

// Lists all sounds that the game plays now, the loudest first.
void SoundPlayer::CollectPlayingSounds() {
    sounds_.clear();
    auto& plain = Shared<OneShotSounds>();
    for (const auto& sound : plain.PlayingSounds()) {
        // Channel::Plays compares start times exactly. The same end and length give the same start
        // in the next frame, so the sound is recognised again.
        double startedAt = sound.endsAt - sound.clip->Length();
        sounds_.push_back({&plain, &sound.clip, startedAt, {sound.volume, 0}, false, false});
    }
    for (const AudioSource* source : AudioSource::AllEnabled()) {
        if (!source->IsPlaying()) continue;
        sounds_.push_back({source, &source->StartedClip(), source->UnscaledStartTime(), source->LevelAtListener(),
                           source->loops, source->loops && source->spatialBlend <= 0});
    }
    // TryAssignChannel gives out places in this order until the limits are reached, so the
    // faintest sounds lose. Equally loud ones keep the order in which they were collected.
    std::ranges::stable_sort(sounds_, std::greater(), [](const Sound& sound) { return sound.stereoLevel.volume; });
}

// True when the channel's source is still listed, but only with other sounds. A source that isn't
// listed at all has stopped, which gives false, and the channel then fades out instead of ringing
// out.
bool SoundPlayer::HasSourceChangedSound(const Channel& channel) const {
    bool replaced = false;
    for (const Sound& sound : sounds_) {
        if (sound.source != channel.source) continue;
        if (channel.Plays(sound)) return false;
        replaced = true;
    }
    return replaced;
}

// Tries in turn the channel that already plays the sound, a similar one, one with the same music,
// and a free one. Null means that the sound stays silent in this frame.
SoundPlayer::Channel* SoundPlayer::ChooseChannel(const Sound& sound) {
    auto find = [&](auto&& fits) { return FindIf(channels_, fits); };
    if (Channel* playing = find([&](const Channel& channel) { return channel.Plays(sound); })) return playing;
    if (!sound.loops) {
        // A sound that was too faint when it began, or one too many, isn't started later than `maxStartDelaySeconds`.
        if (updatedAt_ - sound.begunAt > maxStartDelaySeconds) return nullptr;
        // Starts at 10.00 and 10.03 are 0.03 apart and count as one. If the other sound is wanted,
        // this one is dropped; if not, this one takes over its channel and goes on from there.
        if (Channel* similar = find([&](const Channel& channel) {
                return !channel.loops && channel.clip == *sound.clip &&
                       std::abs(channel.begunAt - sound.begunAt) < joinSeconds;
            }))
            return similar->wanted ? nullptr : similar;
    }
    const auto decoded = FindOrStartDecoding(**sound.clip);
    if (sound.music) {
        // The next map may have the music of the last one: it goes on.
        if (Channel* unused = find(
                [&](const Channel& channel) { return channel.music && !channel.wanted && channel.decoded == decoded; }))
            return unused;
    }
    Channel* free = find([](const Channel& channel) { return !channel.source; });
    // Clears what the last sound left behind, such as `started` and `fadeLevel`. TryAssignChannel
    // fills in the source, clip, start and level.
    if (free) *free = {.decoded = decoded, .loops = sound.loops, .music = sound.music};
    return free;
}

void SoundPlayer::TryAssignChannel(const Sound& sound) {
    // Update has cleared `wanted` before, so leaving early here, or at the limits below, makes a
    // sound that already plays fade out.
    if (sound.stereoLevel.volume < minVolume) return;
    auto soundCount = std::ranges::count_if(channels_, [](const Channel& channel) { return channel.wanted; });
    auto soundsOfClip = std::ranges::count_if(
        channels_, [&](const Channel& channel) { return channel.wanted && channel.clip == *sound.clip; });
    if (soundCount >= maxSounds || soundsOfClip >= maxSoundsOfClip) return;
    Channel* channel = ChooseChannel(sound);
    if (!channel) return;
    channel->source = sound.source;
    channel->clip = *sound.clip;
    channel->begunAt = sound.begunAt;
    channel->stereoLevel = sound.stereoLevel;
    channel->wanted = true;
}

float SoundPlayer::FadeOutSeconds(const Channel& channel) const {
    if (!channel.music) return soundFadeSeconds;
    // The pointer is compared, not followed, since the source may have been destroyed together
    // with its map.
    bool isSourceGone = !Contains(AudioSource::AllEnabled(), channel.source);
    bool isFollowed = std::ranges::any_of(channels_, [](const Channel& other) { return other.music && other.wanted; });
    return isSourceGone && !isFollowed ? lastMusicFadeSeconds : musicFadeSeconds;
}

void SoundPlayer::UpdateChannel(Channel& channel, float secondsPassed) {
    if (!channel.source) return;
    auto number = static_cast<int>(&channel - channels_.data());
    // Sounds other than music reach their full level in one step. With frames of 0.05 seconds
    // music gains 0.0625 a frame and needs 16 frames.
    float fadeInStep = channel.music ? secondsPassed / musicFadeSeconds : 1;
    channel.fadeLevel =
        Clamp(channel.fadeLevel + (channel.wanted ? fadeInStep : -secondsPassed / FadeOutSeconds(channel)), 0, 1);
    // Without `ringsOut` a finished sound keeps its channel while the game still lists it. Freed
    // earlier, it could be taken for a new one and start again.
    bool hasEnded = channel.ringsOut && !Mix_Playing(number);
    if (hasEnded || (!channel.wanted && (channel.fadeLevel <= 0 || !channel.started))) {
        Mix_HaltChannel(number);
        channel = {};
        return;
    }
    Mix_Volume(number,
               static_cast<int>(Clamp(channel.stereoLevel.volume, 0, 1) * channel.fadeLevel * MIX_MAX_VOLUME + 0.5f));
    // A sound from one side still reaches the other ear a little.
    auto earVolume = [](float awayFromEar) {
        // At a pan of 1 the left ear gets about a fifth of 255 and the right ear all of it.
        return static_cast<uint8_t>(255 * (1 - 0.8f * std::max(awayFromEar, 0.0f)));
    };
    Mix_SetPanning(number, earVolume(channel.stereoLevel.pan), earVolume(-channel.stereoLevel.pan));
    Mix_Chunk* samples = channel.decoded->samples;
    if (channel.started || !samples) return;
    channel.started = true;
    Mix_PlayChannel(number, samples, channel.loops ? -1 : 0);
}

void SoundPlayer::Update() {
    const double time = Runtime::Current().Time().unscaledTime;
    if (retryAt_ > 0 && time >= retryAt_) retryAt_ = OpenDevice() ? 0 : time + retrySeconds;
    if (channels_.empty()) return;
    CollectPlayingSounds();
    // `updatedAt_` has to be this frame's time before sounds are assigned, as ChooseChannel
    // measures their delay from it.
    auto secondsPassed = static_cast<float>(time - std::exchange(updatedAt_, time));
    for (Channel& channel : channels_) {
        // Once set, `ringsOut` stays until the channel is freed. Such a channel remains wanted and
        // counts towards the limits.
        if (channel.started && !channel.loops && HasSourceChangedSound(channel)) channel.ringsOut = true;
        channel.wanted = channel.ringsOut;
    }
    for (const Sound& sound : sounds_) TryAssignChannel(sound);
    // Runs after all sounds are assigned, because FadeOutSeconds asks whether other music is
    // wanted.
    for (Channel& channel : channels_) UpdateChannel(channel, secondsPassed);

    uint64_t now = SDL_GetTicks64();
    std::erase_if(cachedClips_, [&](const auto& entry) {
        // A count of 1 means that neither a channel nor a decoding job holds the clip, so long
        // music isn't dropped while it plays.
        return entry.second.usedAt + cacheMilliseconds < now && entry.second.decoded.use_count() == 1;
    });
}

std::vector<SoundPlayer::PlayingSound> SoundPlayer::PlayingSounds() const {
    std::vector<PlayingSound> playing;
    for (size_t i = 0; i < channels_.size(); ++i) {
        auto number = static_cast<int>(i);
        if (channels_[i].started && Mix_Playing(number))
            playing.push_back({channels_[i].clip.Get(), Mix_Volume(number, -1)});
    }
    return playing;
}

}  // namespace engine
