// Shows a character that is made of several parts all at once.
#pragma once

#include <vector>

#include "engine/Object.h"

class ActorRender;

class SplitVisibility {
public:
    using Part = engine::Ref<ActorRender>;

    // What the skeleton carries itself is hidden until it has first been decided.
    void SetSkeleton(const Part& render);
    void Add(const Part& part);
    void Remove(const Part& part);
    void RemoveAll();  // they may serve another character

    // To be called while the character is active. Each part is waited for once, and not while it is off.
    void Update();

private:
    void SetOff(bool value);

    Part skeleton;
    std::vector<Part> parts;
    std::vector<Part> awaited;  // those of them that have neither come nor been given up yet
    bool isOff = false;
};
