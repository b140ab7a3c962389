#pragma once

#include "UObject/Object.h"
#include "NavArea.generated.h"

/** What it means to go through a part of the world. */
UCLASS(Abstract)
class ENGINE_API UNavArea : public UObject
{
	GENERATED_BODY()
};

/** Walkable ground: where nothing else is said. */
UCLASS()
class ENGINE_API UNavArea_Default : public UNavArea
{
	GENERATED_BODY()
};
