/*
 * Checks how long sounds last and how they play. Small sound files are built byte by byte, and
 * their lengths are read from the headers without decoding any sound. The other tests use clips
 * that have a length but no data, and move time on by stepping the runtime, so they need no
 * waiting.
 */
#include <gtest/gtest.h>

#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/OneShotSounds.h"
#include "engine/audio/SoundLength.h"
#include "engine/object/Runtime.h"

namespace engine {
namespace {

// Puts the lowest byte first: 8000 is 0x1F40, so in four bytes it becomes 40 1F 00 00.
std::string LittleEndian(uint64_t value, int size) {
    std::string bytes;
    for (int i = 0; i < size; ++i) bytes += static_cast<char>(value >> (8 * i));
    return bytes;
}

// Mono sound with 8000 samples of two bytes, so 16000 bytes last a second. The announced size and
// the bytes really there are given apart. The LIST chunk has an odd length of 3 and is followed by
// a padding byte, which a reader must skip to find the data.
std::string Wav(uint32_t dataSize, size_t dataThere) {
    return "RIFF" + LittleEndian(36 + dataSize, 4) + "WAVEfmt " + LittleEndian(16, 4) + LittleEndian(1, 2) +
           LittleEndian(1, 2) + LittleEndian(8000, 4) + LittleEndian(16000, 4) + LittleEndian(2, 2) +
           LittleEndian(16, 2) + "LIST" + LittleEndian(3, 4) + "abc" + std::string(1, '\0') + "data" +
           LittleEndian(dataSize, 4) + std::string(dataThere, '\0');
}

// Makes a page with a single segment, whose length has to fit in one byte, so the data must stay
// shorter than 255 bytes.
std::string OggPage(uint64_t samples, const std::string& data) {
    return "OggS" + std::string(2, '\0') + LittleEndian(samples, 8) + std::string(12, '\0') + LittleEndian(1, 1) +
           LittleEndian(data.size(), 1) + data;
}

TEST(SoundLengths, AreReadFromEachFormatsHeader) {
    // 44100 samples at 22050 a second make 2 seconds. The last page has all bits set in its sample
    // count, which means that no packet ends there, so the count must come from the page before.
    std::string vorbis = OggPage(0, "\x01vorbis" + LittleEndian(0, 4) + LittleEndian(1, 1) + LittleEndian(22050, 4)) +
                         OggPage(44100, "sound") + OggPage(~uint64_t{0}, "no packet ends here");
    // Opus counts 48000 samples a second whatever the source was. The header tells to skip the
    // first 312, which leaves 3 seconds.
    std::string opus = OggPage(0, "OpusHead" + LittleEndian(1, 1) + LittleEndian(2, 1) + LittleEndian(312, 2)) +
                       OggPage(48000 * 3 + 312, "sound");
    // The tag says that 5 bytes follow its header, and the sound begins after them. At 16000 bytes
    // a second, 32000 bytes last 2 seconds.
    std::string mp3 = "ID3" + std::string(6, '\0') + "\x05" + "abcde" + "\xFF\xFB\x90\xC0";  // 128 kilobits a second
    // With a changing bit rate the size says nothing about the length. The Xing header gives 0x64,
    // or 100, frames of 1152 samples each.
    std::string variable = "\xFF\xFB\x90\xC0" + std::string(17, '\0') + "Xing" + std::string("\0\0\0\1\0\0\0\x64", 8);
    struct Case {
        const char* what;
        std::string file;
        double seconds;
    };
    Case cases[] = {
        {"wav", Wav(24000, 24000), 1.5},
        {"wav whose recorder was cut off", Wav(0xFFFFFFFF, 16000), 1},
        {"vorbis", vorbis, 2},
        {"opus", opus, 3},
        {"mp3", mp3 + std::string(32000 - 4, '\0'), 2},
        {"mp3 with a changing bit rate", variable, 100 * 1152 / 44100.0},
    };
    for (const Case& each : cases) {
        auto length = SoundLength(each.file);
        ASSERT_TRUE(length) << each.what;
        EXPECT_NEAR(*length, each.seconds, 1e-6) << each.what;
        // Headers that end too early may give any answer, but reading them must not crash or
        // throw.
        for (size_t cut = 0; cut < 40; ++cut) SoundLength(std::string_view(each.file).substr(0, cut));
    }
    EXPECT_FALSE(SoundLength("neither of them"));
    EXPECT_THROW(AudioClip(std::string("RIFF")), std::runtime_error);
}

class AudioSources : public testing::Test {
protected:
    Runtime runtime;
    Ptr<AudioClip> clip = New<AudioClip>(1.5);
    AudioSource& source = *runtime.Create()->AddComponent<AudioSource>();
};

TEST_F(AudioSources, PlayForTheLengthOfTheClip) {
    source.Play();
    EXPECT_FALSE(source.IsPlaying()) << "nothing to play";
    source.clip = clip;
    source.Play();
    runtime.Step(1);
    // Without this new start the clip of 1.5 seconds would be over after the second step.
    source.Play();
    runtime.Step(1);
    EXPECT_TRUE(source.IsPlaying()) << "from the beginning again";
    source.clip = New<AudioClip>(10);
    runtime.Step(0.5);
    EXPECT_FALSE(source.IsPlaying()) << "the next clip does not count before it plays";
    source.loops = true;
    source.Play();
    runtime.Step(100);
    EXPECT_TRUE(source.IsPlaying());
    // Each start that had a clip is noted, so the clip played twice is there twice and the first,
    // empty call is not.
    EXPECT_EQ(source.RecentClips(), (std::vector{clip, clip, source.clip}));
    source.Owner().SetActive(false);
    source.Play();
    EXPECT_FALSE(source.IsPlaying());
    source.playOnStart = true;
    source.Owner().SetActive(true);
    EXPECT_TRUE(source.IsPlaying());
    Ref<AudioSource> reference = &source;
    // A destroyed source still accepts calls but plays nothing, and the reference to it counts as
    // empty.
    runtime.DestroyNow(&source);
    reference->Play();
    reference->Stop();
    EXPECT_FALSE(reference->IsPlaying());
    EXPECT_FALSE(reference);
    source.Play();
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioSources, VolumeDependsOnListenerPosition) {
    source.clip = clip;
    source.loops = true;
    source.volume = 0.5f;
    source.Play();
    source.GetTransform().SetPosition({0, 0, 11});
    Transform& ears = runtime.Create()->AddComponent<AudioListener>()->GetTransform();
    EXPECT_EQ(source.LevelAtListener().volume, 0.5f) << "no place by default";
    source.spatialBlend = 1;
    source.greatestDistance = 21;
    source.linear = true;
    // The distance 11 lies midway between 1 and 21, so half of the volume 0.5 is left.
    EXPECT_FLOAT_EQ(source.LevelAtListener().volume, 0.25f);
    EXPECT_NEAR(source.LevelAtListener().pan, 0, 1e-5f);
    // A quarter turn of the listener moves the source from straight ahead to one side.
    ears.SetAngles({0, 90, 0});
    EXPECT_NEAR(source.LevelAtListener().pan, -1, 1e-5f);
    ears.SetPosition({0, 0, -50});
    EXPECT_EQ(source.LevelAtListener().volume, 0);
    source.mute = true;
    // With the listener at the source, distance no longer explains the silence, so it must come
    // from mute.
    ears.SetPosition(source.GetTransform().Position());
    EXPECT_EQ(source.LevelAtListener().volume, 0);
}

TEST_F(AudioSources, OneShotSoundsOverlapAndEnd) {
    auto& sounds = runtime.Shared<OneShotSounds>();
    sounds.Play(nullptr);
    sounds.Play(clip);
    // One-shot sounds run on even when game time stands still. After the second step the first
    // sound is 2 seconds old and over, while the other is 1 second old and has half a second left.
    runtime.SetTimeScale(0);
    runtime.Step(1);
    sounds.Play(clip);
    EXPECT_EQ(sounds.PlayingSounds().size(), 2u);
    runtime.Step(1);
    EXPECT_EQ(sounds.PlayingSounds().size(), 1u);
    runtime.Step(1);
    EXPECT_FALSE(sounds.IsPlaying(clip));
}

}  // namespace
}  // namespace engine
