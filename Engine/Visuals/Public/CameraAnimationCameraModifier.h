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
	/** Duration that is used instead of the animation's own duration, in seconds. 0 means that the animation's own duration is used. */
	UPROPERTY()
	float DurationOverride = 0.f;
	UPROPERTY()
	ECameraAnimationPlaySpace PlaySpace = ECameraAnimationPlaySpace::CameraLocal;
	UPROPERTY()
	FRotator UserPlaySpaceRot = FRotator::ZeroRotator;
};

/** Identifies a camera animation that was started. */
USTRUCT()
struct FCameraAnimationHandle
{
	GENERATED_BODY()

	bool IsValid() const { return AnimationID != UINT16_MAX && InstanceID != UINT16_MAX; }
	bool operator==(const FCameraAnimationHandle&) const = default;

	uint16 AnimationID = UINT16_MAX;
	uint16 InstanceID = UINT16_MAX;
};

/** Keeps track of the running camera animations, but does not move the camera. Each camera manager has one. */
UCLASS()
class ENGINE_API UCameraAnimationCameraModifier : public UCameraModifier
{
	GENERATED_BODY()

public:
	/** Returns the modifier of the controller's camera manager. Null if the controller is null or has no camera manager. */
	static UCameraAnimationCameraModifier* GetCameraAnimationCameraModifierFromPlayerController(
		const APlayerController* controller);

	/** Returns an invalid handle if `sequence` is null. */
	FCameraAnimationHandle PlayCameraAnimation(UCameraAnimationSequence* sequence, FCameraAnimationParams params);
	/** Unless `immediate` is true, the animation first eases out. */
	void StopCameraAnimation(const FCameraAnimationHandle& handle, bool immediate = false);
	bool IsCameraAnimationActive(const FCameraAnimationHandle& handle) const;

	void ModifyCamera(float deltaTime, FVector viewLocation, FRotator viewRotation, float fov, FVector& newViewLocation,
		FRotator& newViewRotation, float& newFOV) override;

private:
	struct FActiveAnimation
	{
		FCameraAnimationHandle Handle;
		FCameraAnimationParams Params;
		/** Seconds until the animation ends. The largest float for animations that are repeated endlessly. */
		float TimeLeft;
	};

	TArray<FActiveAnimation> ActiveAnimations;
	uint16 NextId = 0;
};
