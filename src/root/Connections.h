// What lower areas set off in higher ones, which they can't name themselves.
#pragma once

namespace root {

void ConnectAreas();  // once a process, before the first scene; again does no harm

}  // namespace root
