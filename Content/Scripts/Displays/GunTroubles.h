#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Templates/SubclassOf.h"

class AQPBuildGun;
class AQPHologram;
class UQPConstructDisqualifier;

/**
 * Returns why the build gun cannot build, dismantle or paint, such as "; too near; no ore here". For a preview, adds how to solve that,
 * and what is in the way.
 */
FString TellReasons(const TArray<TSubclassOf<UQPConstructDisqualifier>>& reasons, const AQPHologram* preview = nullptr);

/** Returns why no preview is shown: nothing is in reach, or the building cannot be placed there. */
FString TellBadAim(const AQPBuildGun& gun, const AQPHologram& preview);
/** Returns what players have to look at to place the preview or its other end, such as "a floor" or "a machine or a pole". */
const TCHAR* GetWantedAim(const AQPHologram& preview);
