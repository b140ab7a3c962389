#pragma once

#include "UObject/Object.h"
#include "CameraAnimationSequence.generated.h"

/** An animation of the view, such as a shake. Its curves are not loaded. */
UCLASS()
class ENGINE_API UCameraAnimationSequence : public UObject
{
	GENERATED_BODY()

public:
	/** In seconds. */
	UPROPERTY()
	float Duration = 1.f;
};
