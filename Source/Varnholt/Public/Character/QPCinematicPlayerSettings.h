#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "Player/QPCameraMode.h"
#include "UObject/SoftObjectPtr.h"
#include "QPCinematicPlayerSettings.generated.h"

class UQPPlayerCinematicDriver;

/** Settings of a character that a cut scene controls instead of a player. */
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
	/** True to turn movements by the cut scene into movement input, so that the walking animation plays. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool bInterpolateTransform = true;
	/** True to face the direction of movement. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool bUseMovementYawRotation = true;
	/** True to equip all equipment in DefaultInventoryItems. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool bAutoEquipEquipments = true;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool bShowNameTag = false;
	/** If not set, UQPPlayerCinematicDriver is used. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TSoftClassPtr<UQPPlayerCinematicDriver> CinematicDriverClass;
};
