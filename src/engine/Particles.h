// Particle systems: what the client sets of them.
#pragma once

#include "engine/Renderer.h"

namespace engine {

// What a system does while no camera sees it.
enum class ParticleCulling : int32_t { Automatic, PauseAndCatchup, Pause, AlwaysSimulate };

class ParticleSystem final : public Component {
    TYPED(ParticleSystem, Component, "Engine.ParticleSystem")

    struct Shape {  // where the particles come from
        bool enabled = true;
        Ref<Mesh> mesh;
        void Fields(FieldVisitor& v);
    };

    void Fields(FieldVisitor& v) override;

    void Awake() override;

    // Of this system alone, not of those below it.
    void Play() { state = State::Playing; }
    void Pause() {
        if (state == State::Playing) state = State::Paused;
    }
    void Stop() { state = State::Stopped; }
    // Moves it on by hand, and leaves it paused.
    void Simulate(float seconds) {
        simulated += double(seconds);
        state = State::Paused;
    }
    double Simulated() const { return simulated; }
    bool IsPlaying() const { return state == State::Playing; }
    bool IsPaused() const { return state == State::Paused; }

    bool loop = true;
    bool playOnAwake = true;
    float duration = 5;
    float simulationSpeed = 1;
    int32_t maxParticles = 1000;
    ParticleCulling cullingMode = ParticleCulling::Automatic;
    Shape shape;

private:
    enum class State { Stopped, Playing, Paused };
    State state = State::Stopped;
    double simulated = 0;
};

// Draws the particles of the system beside it.
class ParticleRenderer final : public Renderer {
    TYPED(ParticleRenderer, Renderer, "Engine.ParticleRenderer")

    void Fields(FieldVisitor& v) override;

    Ref<Mesh> DrawnMesh() const override { return mesh; }
    Bounds LocalBounds() const override { return localBounds; }

    Ref<Mesh> mesh;
    Bounds localBounds{{}, {1, 1, 1}};  // that the particles keep within
};

}  // namespace engine
