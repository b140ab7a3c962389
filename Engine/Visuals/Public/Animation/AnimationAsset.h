#pragma once

#include "UObject/Object.h"
#include "AnimationAsset.generated.h"

class USkeleton;

UCLASS(Abstract)
class ENGINE_API UAnimationAsset : public UObject
{
	GENERATED_BODY()

public:
	/** Returns the length of the animation at normal speed, in seconds. */
	virtual float GetPlayLength() const { return 0.f; }
	USkeleton* GetSkeleton() const { return Skeleton; }
	void SetSkeleton(USkeleton* skeleton) { Skeleton = skeleton; }

private:
	UPROPERTY()
	TObjectPtr<USkeleton> Skeleton;
};
