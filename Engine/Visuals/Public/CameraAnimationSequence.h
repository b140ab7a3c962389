#pragma once

#include "UObject/Object.h"
#include "CameraAnimationSequence.generated.h"

/** A movement of the view, such as a shake. Its curves are content that nothing here reads. */
UCLASS()
class ENGINE_API UCameraAnimationSequence : public UObject
{
	GENERATED_BODY()

public:
	/** Seconds. */
	UPROPERTY()
	float Duration = 1.f;
};
