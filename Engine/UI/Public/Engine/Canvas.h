#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "Canvas.generated.h"

/** A surface on which code paints. */
UCLASS(Transient)
class ENGINE_API UCanvas : public UObject
{
	GENERATED_BODY()

public:
	UPROPERTY()
	int32 SizeX = 0;
	UPROPERTY()
	int32 SizeY = 0;
};
