#pragma once

#include "Machines/QPBuildableFactory.h"
#include "QPBuildableResourceSinkShop.generated.h"

class AQPResourceSinkSubsystem;
class UQPInventoryComponent;
class UQPSchematic;
struct FInventoryStack;

/** Sells for coupons. The items that it sells lie here until somebody takes them out. */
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
	/** Server. All or nothing. */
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
