#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "CameraModifier.generated.h"

class AActor;
class APlayerCameraManager;

/**
 * Changes the view of a player, or the input by which the player looks around. Active while it is in the modifier list of a camera manager.
 */
UCLASS(Blueprintable)
class ENGINE_API UCameraModifier : public UObject
{
	GENERATED_BODY()

public:
	virtual void AddedToCamera(APlayerCameraManager* camera) { CameraOwner = camera; }
	bool IsDisabled() const { return bDisabled; }
	UWorld* GetWorld() const override;

	/** Called before the player's input rotates the view. Return true to skip the modifiers after this one. */
	virtual bool ProcessViewRotation(AActor* viewTarget, float deltaTime, FRotator& viewRotation, FRotator& deltaRotation)
	{
		return false;
	}
	/** Called on each camera update to compute the new view. The default implementation does not change the view. */
	virtual void ModifyCamera(float deltaTime, FVector viewLocation, FRotator viewRotation, float fov, FVector& newViewLocation,
		FRotator& newViewRotation, float& newFOV);

	/** Order of the modifiers: those with lower values are called first. */
	UPROPERTY()
	uint8 Priority = 127;

protected:
	UPROPERTY(Transient)
	TObjectPtr<APlayerCameraManager> CameraOwner;
	UPROPERTY()
	uint8 bDisabled : 1 = false;
};
