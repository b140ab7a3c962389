#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "Machines/QPBuildableFactory.h"
#include "QPBuildableStorage.generated.h"

class UQPInventoryComponent;

/** A container. Belts fill and empty it, and players put in and take out what they like. */
UCLASS()
class VARNHOLT_API AQPBuildableStorage : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	AQPBuildableStorage(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void BeginPlay() override;

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetStorageInventory() const { return mStorageInventory; }
	/** One item after the other, as long as there is room for the next. */
	void Factory_CollectInput_Implementation() override;

	/** Where the next one stands that is built on top. */
	UPROPERTY(EditDefaultsOnly)
	float mStackingHeight = 0.f;
	/** The slots, as the window shows them. */
	UPROPERTY(EditDefaultsOnly)
	int32 mInventorySizeX = 4;
	UPROPERTY(EditDefaultsOnly)
	int32 mInventorySizeY = 4;

private:
	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mStorageInventory;
};
