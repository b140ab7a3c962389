#pragma once

#include "UObject/Object.h"
#include "SaveGame.generated.h"

/** Object whose reflected members are saved in a separate file, called a slot. */
UCLASS(Abstract)
class ENGINE_API USaveGame : public UObject
{
	GENERATED_BODY()
};
