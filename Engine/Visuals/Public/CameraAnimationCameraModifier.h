#pragma once

#include "Camera/CameraModifier.h"
#include "Camera/CameraTypes.h"
#include "CameraAnimationCameraModifier.generated.h"

class APlayerController;
class UCameraAnimationSequence;

UENUM()
enum class ECameraAnimationPlaySpace : uint8
{
	CameraLocal,
	World,
	UserDefined
};

UENUM()
enum class ECameraAnimationEasingType : uint8
{
	Linear,
	Sinusoidal,
	Quadratic,
	Cubic,
	Quartic,
	Quintic,
	Exponential,
	Circular
};

/** How a camera animation is played. */
USTRUCT()
struct FCameraAnimationParams
{
	GENERATED_BODY()

	UPROPERTY()
	float PlayRate = 1.f;
	UPROPERTY()
	float Scale = 1.f;
	UPROPERTY()
	ECameraAnimationEasingType EaseInType = ECameraAnimationEasingType::Linear;
	UPROPERTY()
	float EaseInDuration = 0.f;
	UPROPERTY()
	ECameraAnimationEasingType EaseOutType = ECameraAnimationEasingType::Linear;
	UPROPERTY()
	float EaseOutDuration = 0.f;
	UPROPERTY()
	bool bLoop = false;
	UPROPERTY()
	int32 StartOffset = 0;
	UPROPERTY()
	bool bRandomStartTime = false;
	/** Seconds in place of the animation's own; 0 = those. */
	UPROPERTY()
	float DurationOverride = 0.f;
	UPROPERTY()
	ECameraAnimationPlaySpace PlaySpace = ECameraAnimationPlaySpace::CameraLocal;
	UPROPERTY()
	FRotator UserPlaySpaceRot = FRotator::ZeroRotator;
};

/** Names one playing animation. */
USTRUCT()
struct FCameraAnimationHandle
{
	GENERATED_BODY()

	bool IsValid() const { return AnimationID != UINT16_MAX && InstanceID != UINT16_MAX; }
	bool operator==(const FCameraAnimationHandle&) const = default;

	uint16 AnimationID = UINT16_MAX;
	uint16 InstanceID = UINT16_MAX;
};

/** Plays animations of the view. Every camera manager has one. The view itself stays where it is; what plays ends in time. */
UCLASS()
class ENGINE_API UCameraAnimationCameraModifier : public UCameraModifier
{
	GENERATED_BODY()

public:
	/** Null for a null controller, or one without a camera manager. */
	static UCameraAnimationCameraModifier* GetCameraAnimationCameraModifierFromPlayerController(
		const APlayerController* controller);

	/** An invalid handle for a null sequence. */
	FCameraAnimationHandle PlayCameraAnimation(UCameraAnimationSequence* sequence, FCameraAnimationParams params);
	/** At once, or after the time it takes to ease out. */
	void StopCameraAnimation(const FCameraAnimationHandle& handle, bool immediate = false);
	bool IsCameraAnimationActive(const FCameraAnimationHandle& handle) const;

	void ModifyCamera(float deltaTime, FVector viewLocation, FRotator viewRotation, float fov, FVector& newViewLocation,
		FRotator& newViewRotation, float& newFOV) override;

private:
	struct FActiveAnimation
	{
		FCameraAnimationHandle Handle;
		FCameraAnimationParams Params;
		/** Seconds until it is over; endless ones have the greatest number there is. */
		float TimeLeft;
	};

	TArray<FActiveAnimation> ActiveAnimations;
	uint16 NextId = 0;
};
