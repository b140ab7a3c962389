#pragma once

#include "Engine/EngineTypes.h"

// What traces look for, and what answers them. `Config/DefaultEngine.ini` names the same channels and says who blocks them.

/** The room that buildings need for themselves. */
inline constexpr ECollisionChannel ClearanceChannel = ECC_GameTraceChannel4;
/** What the build gun can point at. */
inline constexpr ECollisionChannel BuildGunChannel = ECC_GameTraceChannel5;
/** What stops a shot. */
inline constexpr ECollisionChannel WeaponChannel = ECC_GameTraceChannel6;
/** What asks for the clearance of others. */
inline constexpr ECollisionChannel ClearanceDetectorChannel = ECC_GameTraceChannel10;
inline constexpr ECollisionChannel RailroadVehicleChannel = ECC_GameTraceChannel11;
/** What the use key can be for. */
inline constexpr ECollisionChannel InteractChannel = ECC_GameTraceChannel13;
/** Around blueprints that were placed as a whole. */
inline constexpr ECollisionChannel BlueprintProxyChannel = ECC_GameTraceChannel14;
inline constexpr ECollisionChannel WireChannel = ECC_GameTraceChannel16;
