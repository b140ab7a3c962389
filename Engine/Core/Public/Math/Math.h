#pragma once

// The mathematical types nearly every file uses. Planes, ranges, curves, random streams and bounds have headers of
// their own beside this one.

#include "Math/MathUtility.h"
#include "Math/Vector.h"
#include "Math/Vector2D.h"
#include "Math/IntVector.h"
#include "Math/IntPoint.h"
#include "Math/Rotator.h"
#include "Math/Quat.h"
#include "Math/Matrix.h"
#include "Math/Transform.h"
#include "Math/Box.h"
#include "Math/Color.h"
