#pragma once

class AQPCharacterPlayer;

/** Returns true while the player swims with the head under water, where there is no air. */
bool IsUnderWater(const AQPCharacterPlayer& body);
