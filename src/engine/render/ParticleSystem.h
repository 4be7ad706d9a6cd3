// Shows many small pictures that fly off: sparks, smoke, dust, light. Whether it plays follows from the game's time
// alone; the particles are worked out only when a camera sees them.
#pragma once

#include "engine/math/Curve.h"
#include "engine/math/Gradient.h"
#include "engine/math/Random.h"
#include "engine/render/Renderer.h"

namespace engine {

class ParticleSystem : public Renderer {
public:
    static void Describe(Type<ParticleSystem>& type);

    float duration = 1;       // seconds of one round, in which new particles start
    bool loops = true;        // begins anew after each round
    bool playOnStart = true;  // plays each time the object becomes active
    float delay = 0;          // seconds until the first round
    float rate = 10;          // new particles a second
    int32_t burst = 0;        // how many more start together at the beginning of each round
    int32_t limit = 500;      // the most particles at a time

    // The life of a particle, in seconds. With `variation` 0.2, each particle has its own lifetime, speed and size,
    // from 0.8 to 1.2 times the given ones.
    float lifetime = 1;
    float speed = 1;    // units a second
    float size = 0.2f;  // in units
    float variation = 0.2f;
    float spin = 0;               // degrees a second
    float gravity = 0;            // downwards, in units per squared second
    Ptr<Gradient> colorOverLife;  // from the start of a particle's life to its end; none = white
    Ptr<Curve> sizeOverLife;      // multiplies the size, from the start of a particle's life to its end; none = 1

    // Particles start within a ball of this radius, and fly forward, up to `spread` degrees to the side.
    float radius = 0;
    float spread = 25;
    bool staysBehind = false;  // particles keep their place in the world when the object moves on

    // Starts anew, also if it is playing already. Particles that fly go on.
    void Play();
    // Starts no new particles; those that fly go on.
    void Stop();
    // Removes all particles at once.
    void Clear() { particles_.clear(); }
    bool IsPlaying() const;
    // Whether new particles start while it plays.
    bool IsEmissionEnabled() const { return emits_; }
    void SetEmissionEnabled(bool enabled) { emits_ = enabled; }

    // Makes the whole effect larger or smaller, in addition to the scale of its transform.
    float Scale() const { return scale_; }
    void SetScale(float scale) { scale_ = scale; }

    void OnEnabled() override;
    void OnDisabled() override;
    Bounds GetBounds() const override;
    DrawData DrawDataFor(const Camera& camera) override;

private:
    struct Particle {
        Vec3 position, velocity;
        float age = 0, life = 1, size = 1, angle = 0;
    };

    double Now() const;
    void Advance(double until);
    void Emit(int count);
    void StepParticles(float seconds);

    double startedAt_ = 0, simulatedUntil_ = 0;
    double stoppedAt_ = -1;  // -1 while it runs
    bool played_ = false;
    bool emits_ = true;
    float scale_ = 1;
    float unspawnedPart_ = 0;  // the part of a new particle that is left from the last step
    std::vector<Particle> particles_;
    Random random_;
    Ptr<Mesh> quads_;
};

}  // namespace engine
