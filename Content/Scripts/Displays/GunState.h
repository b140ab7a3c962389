#pragma once

#include "Containers/String.h"

class AQPBuildGun;

/** Why a click with it does nothing where it aims, as the screen has it. Empty when it does something. */
FString TellWhyClickFails(const AQPBuildGun& gun, bool isHeld);
