#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "CameraTypes.generated.h"

/** How the view goes over from one target to the next. */
struct FViewTargetTransitionParams
{
	/** Seconds; 0 = at once. */
	float BlendTime = 0.f;
	int32 BlendFunction = 0;
	float BlendExp = 0.f;
	bool bLockOutgoing = false;
};

/** What a camera sees: from where, which way, how wide. */
USTRUCT()
struct FMinimalViewInfo
{
	GENERATED_BODY()

	UPROPERTY()
	FVector Location = FVector::ZeroVector;
	UPROPERTY()
	FRotator Rotation = FRotator::ZeroRotator;
	UPROPERTY()
	float FOV = 90.f;
	UPROPERTY()
	float AspectRatio = 1.33333333f;
	UPROPERTY()
	uint8 bConstrainAspectRatio : 1 = false;
};
