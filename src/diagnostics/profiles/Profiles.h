// All profiles there are, for the registry.
#pragma once

namespace diagnostics {

void ConnectProfiles();  // once a process; again is harmless

}  // namespace diagnostics
