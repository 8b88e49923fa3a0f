// For scripts on a developer's machine: what the pools hold, how they do on a smaller device, and fingers on
// the screen.
#pragma once

namespace script {
class ClassTree;
}

void BindDeveloperTools(script::ClassTree& tree);
