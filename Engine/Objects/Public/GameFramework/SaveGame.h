#pragma once

#include "UObject/Object.h"
#include "SaveGame.generated.h"

/** A plain object whose reflected members are written to a slot of their own. */
UCLASS(Abstract)
class ENGINE_API USaveGame : public UObject
{
	GENERATED_BODY()
};
