#pragma once

#include "CoreMinimal.h"
#include "Engine/Scene.h"
#include "UObject/ObjectMacros.h"
#include "CameraTypes.generated.h"

/** How the view goes over from one target to the next. It jumps here, whatever these say. */
struct FViewTargetTransitionParams
{
	/** Seconds. */
	float BlendTime = 0.f;
	int32 BlendFunction = 0;
	float BlendExp = 0.f;
	bool bLockOutgoing = false;
};

/** In which directions a camera animation moves the view. */
UENUM()
enum class ECameraShakePlaySpace : uint8
{
	CameraLocal,
	World,
	UserDefined
};

/** What a camera sees: from where, which way, how wide. Copied whole. */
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
	UPROPERTY()
	float PostProcessBlendWeight = 0.f;
	UPROPERTY()
	FPostProcessSettings PostProcessSettings;
};
