// The canvas pass: once a frame, after all components, it brings every screen up to date before it is drawn.
#pragma once

class CanvasUpdate {
public:
    static void Run();
};
