#pragma once

class AQPCharacterPlayer;

/** Swims with the head under water, where there is no air. */
bool IsUnderWater(const AQPCharacterPlayer& body);
