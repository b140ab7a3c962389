#pragma once

#include "Character/QPCameraMode.h"
#include "Inventory/QPInventoryTypes.h"
#include "UObject/SoftObjectPtr.h"
#include "QPCinematicPlayerSettings.generated.h"

class UQPPlayerCinematicDriver;

/** Of a player without a person: an actor in a cut scene. */
USTRUCT(BlueprintType)
struct FQPCinematicPlayerSettings
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	ECameraMode CinematicCameraMode = ECameraMode::ECM_ThirdPerson;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FString PlayerName = TEXT("Cinematic Player");
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<FItemAmount> DefaultInventoryItems;
	/** It walks where the scene moves it. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool bInterpolateTransform = true;
	/** It looks where it walks. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool bUseMovementYawRotation = true;
	/** It puts on whatever it has. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool bAutoEquipEquipments = true;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool bShowNameTag = false;
	/** None for the plain one. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TSoftClassPtr<UQPPlayerCinematicDriver> CinematicDriverClass;
};
