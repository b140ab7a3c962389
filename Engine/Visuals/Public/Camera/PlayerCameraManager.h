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
	virtual void InitializeFor(APlayerController* controller) { PCOwner = controller; }
	virtual void UpdateCamera(float deltaTime) {}

	UPROPERTY(Transient)
	TObjectPtr<APlayerController> PCOwner;
};
