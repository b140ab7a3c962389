#pragma once

#include "Misc/Optional.h"

class AQPCharacterPlayer;

/** How long whoever has the head under water can hold their breath yet. Unset above it. */
TOptional<float> GetSecondsOfAir(const AQPCharacterPlayer& body);
