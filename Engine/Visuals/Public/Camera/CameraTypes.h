#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "CameraTypes.generated.h"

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
