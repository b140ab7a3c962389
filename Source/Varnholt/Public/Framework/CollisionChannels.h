#pragma once

#include "Engine/EngineTypes.h"

// Collision channels of the game. `Config/DefaultEngine.ini` has the same channels, and defines which objects block them

/** Space that buildings need for themselves. */
inline constexpr ECollisionChannel ClearanceChannel = ECC_GameTraceChannel4;
/** Everything that the build gun can aim at. */
inline constexpr ECollisionChannel BuildGunChannel = ECC_GameTraceChannel5;
/** Everything that stops a shot. */
inline constexpr ECollisionChannel WeaponChannel = ECC_GameTraceChannel6;
/** Detects the clearance of other buildings. */
inline constexpr ECollisionChannel ClearanceDetectorChannel = ECC_GameTraceChannel10;
inline constexpr ECollisionChannel RailroadVehicleChannel = ECC_GameTraceChannel11;
/** Everything that players may use with the use key. */
inline constexpr ECollisionChannel InteractChannel = ECC_GameTraceChannel13;
/** Boxes around all buildings of a placed blueprint. */
inline constexpr ECollisionChannel BlueprintProxyChannel = ECC_GameTraceChannel14;
inline constexpr ECollisionChannel WireChannel = ECC_GameTraceChannel16;
