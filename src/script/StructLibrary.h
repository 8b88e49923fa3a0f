// The scripts' module "struct": packs values into binary strings and reads them back.
#pragma once

struct lua_State;

// Registers the global table and leaves it on the stack.
//   pack(format, ...)               the values as one string
//   unpack(format, data, first = 1) the values, then the position behind them
//   size(format)                    length of what a format without "s" and "c0" packs
// A format is a row of
//   < > little- or big-endian from here on (else the machine's own)    ! !N align to N at most (the machine's
//   own) b B h H l L T  signed or unsigned integers of C's sizes            i I iN IN  an int, or N bytes, 1
//   to 8 f d  floating point    s  a text ended by a zero    x  a zero byte cN  N bytes (c is c1; c0 packs a
//   whole text and unpacks as many bytes as the value before it says)
// and blanks. Unknown letters, missing or unfitting values and data that is too short are argument errors.
extern "C" int OpenStructLibrary(lua_State* L);
