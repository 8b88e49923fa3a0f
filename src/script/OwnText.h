// What an object tells scripts that turn it into a text; of any other they hear its type.
#pragma once

#include <string>

namespace script {

struct OwnText {
    virtual ~OwnText() = default;
    virtual std::string ToString() const = 0;  // must not throw
};

}  // namespace script
