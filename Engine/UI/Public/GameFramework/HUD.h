#pragma once

#include "GameFramework/Actor.h"
#include "HUD.generated.h"

class APlayerController;

/** What a local player sees in front of the world. */
UCLASS(Config = Game, Transient, NotPlaceable)
class ENGINE_API AHUD : public AActor
{
	GENERATED_BODY()

public:
	APlayerController* GetOwningPlayerController() const { return PlayerOwner; }

	UPROPERTY()
	TObjectPtr<APlayerController> PlayerOwner;
	UPROPERTY()
	uint8 bShowHUD : 1 = true;
};
