#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "CameraModifier.generated.h"

class AActor;
class APlayerCameraManager;

/** Changes a player's view or look input. Active while it is in the list of a camera manager. */
UCLASS(Blueprintable)
class ENGINE_API UCameraModifier : public UObject
{
	GENERATED_BODY()

public:
	virtual void AddedToCamera(APlayerCameraManager* camera) { CameraOwner = camera; }
	bool IsDisabled() const { return bDisabled; }
	UWorld* GetWorld() const override;

	/** Called before look input rotates the view. Returns true to skip the modifiers after this one. */
	virtual bool ProcessViewRotation(AActor* viewTarget, float deltaTime, FRotator& viewRotation, FRotator& deltaRotation)
	{
		return false;
	}
	/** Called on each camera update. The base function changes nothing. */
	virtual void ModifyCamera(float deltaTime, FVector viewLocation, FRotator viewRotation, float fov, FVector& newViewLocation,
		FRotator& newViewRotation, float& newFOV);

	/** Modifiers with lower values are called first. */
	UPROPERTY()
	uint8 Priority = 127;

protected:
	UPROPERTY(Transient)
	TObjectPtr<APlayerCameraManager> CameraOwner;
	UPROPERTY()
	uint8 bDisabled : 1 = false;
};
