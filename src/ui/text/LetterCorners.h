// From the places that the generator gives to letters to the vertices that graphics draw.
#pragma once

#include "engine/TextGenerator.h"
#include "ui/graphics/VertexBuilder.h"

// Top left, top right, bottom right, bottom left.
inline void SetLetterCorners(UIVertex (&corners)[4], const engine::TextGenerator::Quad& letter,
                             float unitsPerPixel) {
    const float left = letter.left * unitsPerPixel, right = letter.right * unitsPerPixel;
    const float top = letter.top * unitsPerPixel, bottom = letter.bottom * unitsPerPixel;
    const engine::Rect& uv = letter.uv;
    corners[0] = {{left, top, 0}, letter.color, {uv.x, uv.y + uv.height, 0, 0}, {}};
    corners[1] = {{right, top, 0}, letter.color, {uv.x + uv.width, uv.y + uv.height, 0, 0}, {}};
    corners[2] = {{right, bottom, 0}, letter.color, {uv.x + uv.width, uv.y, 0, 0}, {}};
    corners[3] = {{left, bottom, 0}, letter.color, {uv.x, uv.y, 0, 0}, {}};
}
