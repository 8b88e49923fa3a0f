/*
 * Counts by repeated search, each starting right after the previous match, so "aaa" holds "aa"
 * once.
 */
#include "core/StringUtiltiy.h"

namespace QelEngine {

int32_t StringUtiltiy::GetMatchStrCount(std::string_view content, std::string_view matchStr) {
    // An empty text matches anywhere with length 0, so `at` would never move on.
    if (matchStr.empty()) return 0;
    int32_t count = 0;
    for (size_t at = 0; (at = content.find(matchStr, at)) != content.npos; at += matchStr.size()) ++count;
    return count;
}

}  // namespace QelEngine
