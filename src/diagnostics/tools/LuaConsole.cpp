/*
 * Appends script output to one text and, past 64 KB, cuts its start away, up to a whole UTF-8
 * character.
 */
#include "diagnostics/tools/LuaConsole.h"

void LuaConsole::SendLuaCmdToCSharp(const std::string& text) {
    szContent += "\n" + text;
    constexpr size_t Room = 64 << 10;
    if (szContent.size() <= Room) return;
    size_t from = szContent.size() - Room;
    while (from < szContent.size() && (uint8_t(szContent[from]) & 0xC0) == 0x80) ++from;  // no half character
    szContent.erase(0, from);
}
