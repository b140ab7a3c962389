#pragma once

#include "Camera/CameraTypes.h"
#include "GameFramework/Actor.h"
#include "PlayerCameraManager.generated.h"

class APlayerController;

/** A player's view, on the player's own machine and on the server. Updated after the actors have ticked. */
UCLASS(Blueprintable, NotPlaceable, Transient)
class ENGINE_API APlayerCameraManager : public AActor
{
	GENERATED_BODY()

public:
	virtual void InitializeFor(APlayerController* controller);
	virtual void UpdateCamera(float deltaTime);
	/** The view as of the last update. */
	void GetCameraViewPoint(FVector& outLocation, FRotator& outRotation) const;
	AActor* GetViewTarget() const { return ViewTarget; }
	virtual void SetViewTarget(AActor* newViewTarget, FViewTargetTransitionParams transition = FViewTargetTransitionParams());
	/** Turns the view by what the player wants. */
	virtual void ProcessViewRotation(float deltaTime, FRotator& viewRotation, FRotator& deltaRotation);

	UPROPERTY(Transient)
	TObjectPtr<APlayerController> PCOwner;

private:
	UPROPERTY(Transient)
	TObjectPtr<AActor> ViewTarget;
	FMinimalViewInfo View;
};
