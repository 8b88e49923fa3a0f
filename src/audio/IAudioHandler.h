// A sound that plays and can be moved to another time.
#pragma once

struct IAudioHandler {
    virtual ~IAudioHandler() = default;
    virtual void Seek(float time) = 0;  // seconds
};
