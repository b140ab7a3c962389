#pragma once

class AActor;

// Particles and sounds of something in the world that only run while players are near.

void StartNearEffects(const AActor& actor);
void StopNearEffects(const AActor& actor);
