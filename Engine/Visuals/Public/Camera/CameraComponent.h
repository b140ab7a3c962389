#pragma once

#include "Components/SceneComponent.h"
#include "Engine/Scene.h"
#include "CameraComponent.generated.h"

struct FMinimalViewInfo;

/** A camera. The first active one of an actor defines the actor's view. */
UCLASS()
class ENGINE_API UCameraComponent : public USceneComponent
{
	GENERATED_BODY()

public:
	explicit UCameraComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	virtual void GetCameraView(float deltaTime, FMinimalViewInfo& desiredView);
	void SetFieldOfView(float degrees) { FieldOfView = degrees; }

	/** Moves the view, but not the component. Several offsets add up until they are cleared. */
	void AddAdditiveOffset(const FTransform& transform, float fov);
	void GetAdditiveOffset(FTransform& outTransform, float& outFov) const;
	void ClearAdditiveOffset();

	UPROPERTY()
	float FieldOfView = 90.f;
	UPROPERTY()
	float AspectRatio = 1.777778f;
	UPROPERTY()
	uint8 bConstrainAspectRatio : 1 = false;
	/** True if the camera uses the rotation of the pawn's controller. */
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
