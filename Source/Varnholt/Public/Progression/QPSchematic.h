#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "QPSchematic.generated.h"

class UQPUnlock;

/** Something that players buy or find, and what it unlocks. Content declares a class for each. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPSchematic : public UObject
{
	GENERATED_BODY()
public:
	/** Schematics are found by their type, without being loaded. */
	FPrimaryAssetId GetPrimaryAssetId() const override;

	UFUNCTION(BlueprintPure)
	static TArray<UQPUnlock*> GetUnlocks(TSubclassOf<UQPSchematic> inClass);
	/** Nothing, where the rules of the world say so. */
	UFUNCTION(BlueprintPure)
	static TArray<FItemAmount> GetCost(TSubclassOf<UQPSchematic> inClass);

protected:
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPUnlock>> mUnlocks;
	UPROPERTY(EditDefaultsOnly)
	TArray<FItemAmount> mCost;
};
