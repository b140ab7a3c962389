#pragma once

#include "UObject/Object.h"
#include "SaveGame.generated.h"

/** Object whose reflected members are saved to a slot of their own. */
UCLASS(Abstract)
class ENGINE_API USaveGame : public UObject
{
	GENERATED_BODY()
};
