#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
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

protected:
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPUnlock>> mUnlocks;
};
