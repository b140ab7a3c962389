#pragma once

#include "Map/QPActorRepresentation.h"
#include "QPPingActorRepresentation.generated.h"

/** A ping on map and compass. It stays at the edge of the compass while the player looks elsewhere. */
UCLASS()
class VARNHOLT_API UQPPingActorRepresentation : public UQPActorRepresentation
{
	GENERATED_BODY()
public:
	bool IsImportantCompassRepresentation() const override { return true; }
};
