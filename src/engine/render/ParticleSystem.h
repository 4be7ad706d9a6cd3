// Many small pictures that fly off: sparks, smoke, dust, light. Whether it plays follows from the game's time alone;
// the single particles exist only where somebody looks at them.
#pragma once

#include "engine/math/Curve.h"
#include "engine/math/Gradient.h"
#include "engine/math/Random.h"
#include "engine/render/Renderer.h"

namespace engine {

class ParticleSystem : public Renderer {
public:
    static void Describe(Type<ParticleSystem>& type);

    float duration = 1;  // seconds in which particles start
    bool loops = true;
    bool playOnStart = true;  // each time the object becomes active
    float delay = 0;
    float rate = 10;    // particles a second
    int32_t burst = 0;  // more of them at the start of each round
    int32_t limit = 500;

    // Of one particle; `variation` 0.2 gives each its own life, speed and size between 0.8 and 1.2 times these.
    float lifetime = 1;
    float speed = 1;
    float size = 0.2f;
    float variation = 0.2f;
    float spin = 0;               // degrees a second
    float gravity = 0;            // downwards, in units per squared second
    Ptr<Gradient> colorOverLife;  // none = white
    Ptr<Curve> sizeOverLife;      // none = 1

    // They start within a ball of this radius and fly forward, up to `spread` degrees off.
    float radius = 0;
    float spread = 25;
    bool staysBehind = false;  // particles keep their place in the world when the object moves on

    void Play();
    // No new particles; those that fly go on.
    void Stop();
    void Clear() { particles_.clear(); }
    bool IsPlaying() const;
    // Whether new particles start while it plays.
    bool Emits() const { return emits_; }
    void SetEmits(bool emits) { emits_ = emits; }

    // Makes the whole effect larger or smaller, besides the scale of its transform.
    float Scale() const { return scale_; }
    void SetScale(float scale) { scale_ = scale; }

    void OnEnabled() override;
    void OnDisabled() override;
    Bounds GetBounds() const override;
    Look LookFrom(const Camera& camera) override;

private:
    struct Particle {
        Vec3 position, velocity;
        float age = 0, life = 1, size = 1, angle = 0;
    };

    double Now() const;
    void Advance(double until);
    void Emit(int count);
    void Fly(float step);

    double startedAt_ = 0, seenAt_ = 0;
    double stoppedAt_ = -1;  // -1 while it runs
    bool played_ = false;
    bool emits_ = true;
    float scale_ = 1;
    float owed_ = 0;  // part of a particle that is due
    std::vector<Particle> particles_;
    Random random_;
    Ptr<Mesh> quads_;
};

}  // namespace engine
