// For scripts on a developer's machine: what the pools hold, and how they do on a smaller device.
#pragma once

namespace script {
class ClassTree;
}

void BindDeveloperTools(script::ClassTree& tree);
