#pragma once

#include "Containers/String.h"

class AQPBuildGun;

/** Returns why a click with the build gun does nothing at the current aim. Empty if the click works. */
SAMPLESCRIPTS_API FString TellWhyClickFails(const AQPBuildGun& gun, bool isHeld);
