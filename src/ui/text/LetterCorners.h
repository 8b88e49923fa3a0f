// From the places that the generator gives to letters to the vertices that graphics draw.
#pragma once

#include "engine/TextGenerator.h"
#include "ui/graphics/VertexBuilder.h"

// Top left, top right, bottom right, bottom left; `up`: how much higher than the generator has it.
inline void SetLetterCorners(VertexBuilder::Corners corners, const engine::TextGenerator::Quad& letter,
                             float unitsPerPixel, float up = 0) {
    const float left = letter.left * unitsPerPixel, right = letter.right * unitsPerPixel;
    const float top = letter.top * unitsPerPixel + up, bottom = letter.bottom * unitsPerPixel + up;
    const engine::Rect& uv = letter.uv;
    corners[0] = {{left, top, 0}, letter.color, {uv.x, uv.y + uv.height, 0, 0}, {}};
    corners[1] = {{right, top, 0}, letter.color, {uv.x + uv.width, uv.y + uv.height, 0, 0}, {}};
    corners[2] = {{right, bottom, 0}, letter.color, {uv.x + uv.width, uv.y, 0, 0}, {}};
    corners[3] = {{left, bottom, 0}, letter.color, {uv.x, uv.y, 0, 0}, {}};
}
