// Ways from one place, direction, rotation or angle to another. Angles are in degrees; a `part` of a way is
// kept between 0 and 1.
#pragma once

#include "engine/Matrix.h"

namespace engine {

float Lerp(float from, float to, float part);
Vector3 Lerp(Vector3 from, Vector3 to, float part);
float LerpAngle(float from, float to, float part);  // the shorter way round
Vector3 MoveTowards(Vector3 from, Vector3 to, float farthest);

Quaternion Slerp(Quaternion from, Quaternion to, float part);
Vector3 Slerp(Vector3 from, Vector3 to, float part);  // turns the direction and changes the length evenly
Quaternion FromTo(Vector3 from, Vector3 to);          // the shortest turn between two directions
float Angle(Quaternion a, Quaternion b);
Quaternion Unit(Quaternion rotation);  // long products drift away from length 1

bool AreNear(Vector3 a, Vector3 b);  // the same place, but for rounding

}  // namespace engine
