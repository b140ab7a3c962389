#pragma once

#include "Creatures/QPCreature.h"
#include "CheatWorld.generated.h"

/** Somebody to be spawned and killed. */
UCLASS()
class ATamedCreature : public AQPCreature
{
	GENERATED_BODY()
};

/** Whoever comes in its place. */
UCLASS()
class AOtherCreature : public AQPCreature
{
	GENERATED_BODY()
};
