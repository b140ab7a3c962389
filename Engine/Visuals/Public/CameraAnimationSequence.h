#pragma once

#include "UObject/Object.h"
#include "CameraAnimationSequence.generated.h"

/** Movement of a camera, such as a shake. Only its duration is loaded, because the view is not moved. */
UCLASS()
class ENGINE_API UCameraAnimationSequence : public UObject
{
	GENERATED_BODY()

public:
	/** Duration of the animation, in seconds. */
	UPROPERTY()
	float Duration = 1.f;
};
