#pragma once

#include "Components/SceneComponent.h"
#include "Engine/Scene.h"
#include "CameraComponent.generated.h"

struct FMinimalViewInfo;

/** Camera of an actor. If an actor has several active cameras, its view is that of the first one. */
UCLASS()
class ENGINE_API UCameraComponent : public USceneComponent
{
	GENERATED_BODY()

public:
	explicit UCameraComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	virtual void GetCameraView(float deltaTime, FMinimalViewInfo& desiredView);
	void SetFieldOfView(float degrees) { FieldOfView = degrees; }

	/** Adds an offset to the view. The component itself is not moved. Several offsets add up until ClearAdditiveOffset is called. */
	void AddAdditiveOffset(const FTransform& transform, float fov);
	void GetAdditiveOffset(FTransform& outTransform, float& outFov) const;
	void ClearAdditiveOffset();

	UPROPERTY()
	float FieldOfView = 90.f;
	UPROPERTY()
	float AspectRatio = 1.777778f;
	UPROPERTY()
	uint8 bConstrainAspectRatio : 1 = false;
	/** True if the camera has the same rotation as the controller of the owning pawn. */
	UPROPERTY()
	uint8 bUsePawnControlRotation : 1 = false;
	UPROPERTY()
	float PostProcessBlendWeight = 1.f;
	UPROPERTY()
	FPostProcessSettings PostProcessSettings;

private:
	FTransform AdditiveOffset;
	float AdditiveFOVOffset = 0.f;
};
