#pragma once

#include "UObject/Object.h"
#include "AnimationAsset.generated.h"

class USkeleton;

/** Something that moves the bones of a skeleton. */
UCLASS(Abstract)
class ENGINE_API UAnimationAsset : public UObject
{
	GENERATED_BODY()

public:
	/** Seconds at normal speed. */
	virtual float GetPlayLength() const { return 0.f; }
	USkeleton* GetSkeleton() const { return Skeleton; }
	void SetSkeleton(USkeleton* skeleton) { Skeleton = skeleton; }

private:
	UPROPERTY()
	TObjectPtr<USkeleton> Skeleton;
};
