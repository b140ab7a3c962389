#pragma once

#include "CoreMinimal.h"
#include "Engine/Scene.h"
#include "UObject/ObjectMacros.h"
#include "CameraTypes.generated.h"

/** Parameters for blending the view from one target to the next. They have no effect, because the view always changes immediately. */
struct FViewTargetTransitionParams
{
	/** Duration of the blend, in seconds. */
	float BlendTime = 0.f;
	int32 BlendFunction = 0;
	float BlendExp = 0.f;
	bool bLockOutgoing = false;
};

/** Coordinate system for the movements of a camera animation. */
UENUM()
enum class ECameraShakePlaySpace : uint8
{
	CameraLocal,
	World,
	UserDefined
};

/** Location, rotation and other properties of a view. */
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
