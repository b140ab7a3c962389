#pragma once

#include "GameFramework/Character.h"
#include "QPCharacterPlayer.generated.h"

class AQPEquipment;
class UQPInventoryComponent;

/** The body of a player. */
UCLASS()
class VARNHOLT_API AQPCharacterPlayer : public ACharacter
{
	GENERATED_BODY()
public:
	AQPCharacterPlayer();

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInventory() const { return mInventory; }

	// Equipment.

	/** Fatal when it cannot be made. */
	AQPEquipment* SpawnEquipment(TSubclassOf<AQPEquipment> equipmentClass, AActor* owner);
	void EquipEquipment(AQPEquipment* equipment);
	void UnequipEquipment(AQPEquipment* equipment);
	const TArray<TObjectPtr<AQPEquipment>>& GetActiveEquipments() const { return mActiveEquipments; }

private:
	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mInventory;
	/** What is in use now. */
	UPROPERTY()
	TArray<TObjectPtr<AQPEquipment>> mActiveEquipments;
};
