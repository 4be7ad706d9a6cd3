/*
 * Simulates particles only when they are drawn: `Play` and `Stop` mainly record times, and
 * `DrawDataFor` catches up from `simulatedUntil_` to the present, then builds one quad that faces
 * the camera for each particle. Catching up goes in steps, each of which moves the living
 * particles and then emits new ones. With `staysBehind`, particles are stored in world space,
 * otherwise in the space of the object, so emission, gravity, bounds and drawing all depend on
 * that flag.
 */
#include "engine/render/ParticleSystem.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <ranges>

#include "engine/object/Runtime.h"
#include "engine/render/Camera.h"

namespace engine {

void ParticleSystem::Describe(Type<ParticleSystem>& type) {
    type.Base<Renderer>()
        .Fields<&ParticleSystem::duration, &ParticleSystem::loops, &ParticleSystem::playOnStart, &ParticleSystem::delay,
                &ParticleSystem::rate, &ParticleSystem::burst, &ParticleSystem::limit, &ParticleSystem::lifetime,
                &ParticleSystem::speed, &ParticleSystem::size, &ParticleSystem::variation, &ParticleSystem::spin,
                &ParticleSystem::gravity, &ParticleSystem::colorOverLife, &ParticleSystem::sizeOverLife,
                &ParticleSystem::radius, &ParticleSystem::spread, &ParticleSystem::staysBehind>()
        .Property("emits", &ParticleSystem::IsEmissionEnabled, &ParticleSystem::SetEmissionEnabled)
        .SettableInContent()
        .Property("scale", &ParticleSystem::Scale, &ParticleSystem::SetScale)
        .Property("isPlaying", &ParticleSystem::IsPlaying)
        .Methods<&ParticleSystem::Play, &ParticleSystem::Stop, &ParticleSystem::Clear>();
}

double ParticleSystem::Now() const { return Runtime::Current().Time().time; }

void ParticleSystem::OnEnabled() {
    Renderer::OnEnabled();
    if (playOnStart) Play();
}

void ParticleSystem::OnDisabled() {
    Renderer::OnDisabled();
    // Without this, the next draw after enabling would go on simulating even if `playOnStart` is
    // off.
    played_ = false;
    Clear();
}

void ParticleSystem::Play() {
    played_ = true;
    // Particles that still fly are kept, but the time since they were last drawn is skipped for
    // them.
    startedAt_ = simulatedUntil_ = Now();
    stoppedAt_ = -1;
    unspawnedPart_ = 0;
}

void ParticleSystem::Stop() {
    // A second call keeps the first time, so it can't put off the end that `IsPlaying` reports.
    if (stoppedAt_ < 0) stoppedAt_ = Now();
}

bool ParticleSystem::IsPlaying() const {
    if (!played_) return false;
    if (stoppedAt_ >= 0) return Now() < stoppedAt_ + lifetime;
    // With delay 0, duration 1 and lifetime 1, an effect without loops plays for 2 seconds.
    return loops || Now() < startedAt_ + delay + duration + lifetime;
}

// Moves the particles on in small steps, from when they were last seen up to `until`. After a longer pause it starts
// anew from as long ago as a particle lives, but at most 5 seconds.
void ParticleSystem::Advance(double until) {
    constexpr double greatestStep = 1.0 / 30;
    // With lifetime 1 and variation 0.2 this is 1.2 seconds, so after a pause of 10 seconds about
    // 36 steps are simulated instead of 300.
    double longestLife = std::min(lifetime * (1 + variation), 5.0f);
    if (until - simulatedUntil_ > longestLife) {
        particles_.clear();
        simulatedUntil_ = until - longestLife;
    }
    while (simulatedUntil_ < until) {
        double step = std::min(until - simulatedUntil_, greatestStep);
        // Both count from the start of the first round, so they are negative during the delay.
        double from = simulatedUntil_ - startedAt_ - delay, to = from + step;
        simulatedUntil_ += step;
        // Moving comes before emitting, so new particles start at age 0 and first move in the next
        // step.
        StepParticles(float(step));
        bool emits = emits_ && (stoppedAt_ < 0 || simulatedUntil_ <= stoppedAt_);
        if (!emits || to < 0 || (!loops && from >= duration)) continue;
        // A round begins where a step reaches a multiple of `duration`. The small offset lets a
        // step that starts exactly at 0 count too: floor(0.033) = 0 is greater than floor(-1e-9) =
        // -1. Without loops, `to < duration` prevents another burst at the end.
        bool newRound = duration > 0 && std::floor(to / duration) > std::floor((from - 1e-9) / duration);
        if (burst > 0 && newRound && (loops || to < duration)) Emit(burst);
        // At rate 10, a step of 1/30 second adds a third of a particle. The fraction is carried
        // over, as rounding down in each step would never emit any.
        unspawnedPart_ += rate * float(step);
        int newCount = int(unspawnedPart_);
        unspawnedPart_ -= float(newCount);
        Emit(newCount);
    }
}

void ParticleSystem::Emit(int count) {
    const Transform& transform = GetTransform();
    auto varied = [&](float value) { return value * random_.Range(1 - variation, 1 + variation); };
    // Particles beyond the limit are dropped, not put off until there is room.
    for (; count > 0 && particles_.size() < size_t(std::max(limit, 0)); --count) {
        Particle particle;
        particle.position = random_.PointInUnitSphere() * (radius * scale_);
        // The tilt to the side applies first, then the turn about the forward axis. The other way
        // round, the turn would have no effect and all particles would fly in one plane.
        Quat turn = FromAngleAxis(random_.Range(0.0f, 360.0f), axis::Forward) *
                    FromAngleAxis(random_.Range(0.0f, spread), axis::Right);
        particle.velocity = turn * axis::Forward * (varied(speed) * scale_);
        if (staysBehind) {
            particle.position = transform.PointToWorld(particle.position);
            particle.velocity = transform.DirectionToWorld(particle.velocity);
        }
        // Keeps the life above 0, since drawing divides the age by it.
        particle.life = std::max(varied(lifetime), 0.01f);
        particle.size = varied(size) * scale_;
        particle.angle = spin != 0 ? random_.Range(0.0f, 360.0f) : 0;
        particles_.push_back(particle);
    }
}

void ParticleSystem::StepParticles(float seconds) {
    Vec3 fall{0, -gravity * scale_, 0};
    // Gravity points down in the world, so for particles in the object's space it has to be turned
    // into that space.
    if (!staysBehind) fall = GetTransform().DirectionToLocal(fall);
    for (Particle& particle : particles_) {
        particle.age += seconds;
        particle.velocity += fall * seconds;
        particle.position += particle.velocity * seconds;
        particle.angle += spin * seconds;
    }
    std::erase_if(particles_, [](const Particle& particle) { return particle.age >= particle.life; });
}

Bounds ParticleSystem::GetBounds() const {
    // Estimated from the settings, because there are no particles before the system is first
    // drawn. The default settings give (0 + 1 + 0) * 1.2 + 0.2 = 1.4.
    float reach = (radius + speed * lifetime + gravity * lifetime * lifetime / 2) * (1 + variation) + size;
    const Bounds bounds = GetTransform().ToWorld() * Bounds{{}, Vec3{reach, reach, reach} * scale_};
    if (!staysBehind || particles_.empty()) return bounds;
    // Particles left behind may be far from the object, so the box spans both. Positions are only
    // centers, hence the added size below.
    const Bounds particles = BoundsOf(particles_ | std::views::transform(&Particle::position));
    Bounds all =
        BoundsOf(std::array{bounds.MinCorner(), bounds.MaxCorner(), particles.MinCorner(), particles.MaxCorner()});
    all.extent += Vec3{size, size, size} * scale_;
    return all;
}

Renderer::DrawData ParticleSystem::DrawDataFor(const Camera& camera) {
    if (played_) Advance(Now());
    if (particles_.empty()) return {};
    if (!quads_) quads_ = New<Mesh>();
    Mesh& mesh = *quads_;
    // Only positions and colours change from frame to frame, so the rest is written once.
    const size_t corners = particles_.size() * 4;
    // Runs only for corners that the mesh doesn't have yet: going from 2 to 3 particles adds
    // corners 8 to 11. With fewer particles, the lists are just cut.
    for (auto corner = static_cast<uint32_t>(mesh.positions.size()); corner < corners; corner += 4) {
        mesh.coordinates.insert(mesh.coordinates.end(), {{0, 0}, {0, 1}, {1, 1}, {1, 0}});
        mesh.triangles.insert(mesh.triangles.end(), {corner, corner + 1, corner + 2, corner, corner + 2, corner + 3});
    }
    mesh.positions.resize(corners);
    mesh.coordinates.resize(corners);
    mesh.colors.resize(corners);
    mesh.triangles.resize(particles_.size() * 6);
    const Matrix4& matrix = GetTransform().ToWorld();
    Vec3 right = camera.GetTransform().RightAxis(), up = camera.GetTransform().UpAxis();
    // The matrix scales only the centers of particles in the object's space; their quads are built
    // in world space and need the scale separately.
    float worldScale = staysBehind ? 1 : std::abs(GetTransform().WorldScale().x);
    for (size_t i = 0; i < particles_.size(); ++i) {
        const Particle& particle = particles_[i];
        float share = particle.age / particle.life;
        Vec3 center = staysBehind ? particle.position : TransformPoint(matrix, particle.position);
        float half = particle.size * (sizeOverLife ? sizeOverLife->Evaluate(share) : 1) * worldScale / 2;
        float cosine = std::cos(ToRadians(particle.angle)) * half, sine = std::sin(ToRadians(particle.angle)) * half;
        Vec3 x = right * cosine + up * sine, y = up * cosine - right * sine;
        Vec3* position = &mesh.positions[i * 4];
        position[0] = center - x - y;
        position[1] = center - x + y;
        position[2] = center + x + y;
        position[3] = center + x - y;
        std::fill_n(&mesh.colors[i * 4], 4, colorOverLife ? colorOverLife->Evaluate(share) : Color{1, 1, 1, 1});
    }
    mesh.Changed();
    // The corners are in world space already, so the object's matrix must not be applied again.
    return {&mesh, {}, {}};
}

}  // namespace engine
