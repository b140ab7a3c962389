#pragma once

#include "CoreMinimal.h"
#include "Engine/Scene.h"
#include "UObject/ObjectMacros.h"
#include "CameraTypes.generated.h"

/** How the view changes from one target to the next. Only stored: the view always changes at once. */
struct FViewTargetTransitionParams
{
	/** In seconds. */
	float BlendTime = 0.f;
	int32 BlendFunction = 0;
	float BlendExp = 0.f;
	bool bLockOutgoing = false;
};

/** Space in which a camera animation moves the view. */
UENUM()
enum class ECameraShakePlaySpace : uint8
{
	CameraLocal,
	World,
	UserDefined
};

/** Location, rotation and settings of a view. */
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
