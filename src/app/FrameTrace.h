// Tells in short lines what the cameras of a frame drew, for people.
#pragma once

#include <string>
#include <vector>

namespace app {

// Of the graphics device's trace: a line a camera, below it a line a command buffer or group of draws with
// their number, and below that what was bound, cleared and drawn there, equal lines as one. What only sets
// values for shaders is left out.
std::string DescribeFrame(const std::vector<std::string>& trace);

}  // namespace app
