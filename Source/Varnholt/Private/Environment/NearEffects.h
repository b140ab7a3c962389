#pragma once

class AActor;

// Start and stop the particles and sounds of an actor, which run only while players are near

void StartNearEffects(const AActor& actor);
void StopNearEffects(const AActor& actor);
