#pragma once

#include "Machines/QPBuildableFactory.h"
#include "QPBuildableResourceSinkShop.generated.h"

class AQPResourceSinkSubsystem;
class UQPInventoryComponent;
class UQPSchematic;
struct FInventoryStack;

/** Shop where players pay with coupons. Purchased items stay in the shop's inventory until a player takes them out. */
UCLASS()
class VARNHOLT_API AQPBuildableResourceSinkShop : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	AQPBuildableResourceSinkShop();
	void BeginPlay() override;

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetShopInventory() const { return mShopInventory; }
	UFUNCTION(BlueprintPure)
	bool CanInventoryFitPlannedPurchase(const TArray<TSubclassOf<UQPSchematic>>& schematics) const;
	/** Server only. Purchases either all schematics or none. */
	UFUNCTION(BlueprintCallable)
	bool PurchaseResourceSinkSchematics(
		UQPInventoryComponent* playerInventory, const TArray<TSubclassOf<UQPSchematic>>& schematics);

protected:
	UPROPERTY(EditDefaultsOnly, SaveGame)
	TObjectPtr<UQPInventoryComponent> mShopInventory;
	UPROPERTY(EditDefaultsOnly)
	int32 mShopInventoryDefaultSize = 30;

private:
	static TArray<FInventoryStack> GetItemsOf(const TArray<TSubclassOf<UQPSchematic>>& schematics);

	UPROPERTY(Transient)
	TObjectPtr<AQPResourceSinkSubsystem> mResourceSinkSubsystem;
};
