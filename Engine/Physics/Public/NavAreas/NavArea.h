#pragma once

#include "UObject/Object.h"
#include "NavArea.generated.h"

/** Area class: a kind of ground, for navigation. */
UCLASS(Abstract)
class ENGINE_API UNavArea : public UObject
{
	GENERATED_BODY()
};

/** Walkable ground. Used where no other area is set. */
UCLASS()
class ENGINE_API UNavArea_Default : public UNavArea
{
	GENERATED_BODY()
};
