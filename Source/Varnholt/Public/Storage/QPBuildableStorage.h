#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "Machines/QPBuildableFactory.h"
#include "QPBuildableStorage.generated.h"

class UQPInventoryComponent;

/** A container. Conveyor belts fill and empty it, and players can put in and take out items. */
UCLASS()
class VARNHOLT_API AQPBuildableStorage : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	AQPBuildableStorage(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void BeginPlay() override;

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetStorageInventory() const { return mStorageInventory; }
	/** Takes items from the belts as long as there is room for the next one. */
	void Factory_CollectInput_Implementation() override;

	/** Height difference between this container and another container that is stacked on top, in cm. */
	UPROPERTY(EditDefaultsOnly)
	float mStackingHeight = 0.f;
	/** Number of columns and rows of slots in the container's window. Their product is the number of slots. */
	UPROPERTY(EditDefaultsOnly)
	int32 mInventorySizeX = 4;
	UPROPERTY(EditDefaultsOnly)
	int32 mInventorySizeY = 4;

private:
	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mStorageInventory;
};
