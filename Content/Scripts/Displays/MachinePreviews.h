#pragma once

#include "Containers/String.h"
#include "Templates/SubclassOf.h"

class AActor;
class APawn;
class AQPCharacterPlayer;
class AQPHologram;
class UQPFactoryConnectionComponent;

/**
 * Returns the power that the building takes or gives, such as "; needs 12 MW", so that players do not overload the circuit. Leaves out what
 * it takes if the rules of the game say that machines need no power.
 */
FString TellPower(const AQPHologram& preview);
/** Tells which kind of portal the new one can be linked to. Two portals of the same kind cannot be linked. */
const TCHAR* TellPartner(TSubclassOf<AActor> built);
/** Tells the player on which sides the inlets and outlets are, because the preview does not show them. */
FString TellSides(const AQPCharacterPlayer* body, const AQPHologram& preview);
/**
 * Returns how to rotate the preview: "; Mouse Wheel Up rotates it by 10 degrees".
 *
 * @param end   if not null, returns how to turn this connection of the preview toward the player, unless it faces there already
 */
FString TellTurning(const APawn& builder, const AQPHologram& preview, const UQPFactoryConnectionComponent* end = nullptr);
/** Warns if the building would stand in the dock of a truck station, or if something stands in its own dock. */
FString TellShutDock(const AQPHologram& preview);
/** Warns if the base center or the delivery tower is too close to a resource, because drills and smelters need room there. */
FString TellCoveredResource(const AQPHologram& preview);
