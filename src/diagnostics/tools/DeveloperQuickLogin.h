// What a developer logs in with again and again, kept between starts.
#pragma once

#include <string>

#include "engine/Component.h"

class DeveloperQuickLogin final : public engine::Component {
    TYPED(DeveloperQuickLogin, engine::Component, "DeveloperQuickLogin")

    // Reads and writes the stored value at every use.
    struct Stored {
        const char *key, *whenEmpty;
        operator std::string() const;
        const Stored& operator=(const std::string& value) const;
    };
    static constexpr Stored UserName{"quick_login_user_name", ""};
    static constexpr Stored ServerId{"quick_login_server_id", "1"};
    static constexpr Stored Path{"quick_login_screen_shot_path", ""};
};
