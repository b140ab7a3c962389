#pragma once

#include "Creatures/QPCreature.h"
#include "CheatWorld.generated.h"

/** A creature to spawn and kill. */
UCLASS()
class ATamedCreature : public AQPCreature
{
	GENERATED_BODY()
};

/** Replaces the first creature. */
UCLASS()
class AOtherCreature : public AQPCreature
{
	GENERATED_BODY()
};
