#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPCalendarRewards.generated.h"

class UQPUnlock;

/** The rewards behind the doors of a calendar. There is a Blueprint class for each calendar. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPCalendarRewards : public UObject
{
	GENERATED_BODY()
public:
	// GetSlotUnlock and GetRandomUnlock return null if the index is invalid.
	UFUNCTION(BlueprintPure)
	static UQPUnlock* GetSlotUnlock(TSubclassOf<UQPCalendarRewards> inClass, int32 index);
	UFUNCTION(BlueprintPure)
	static UQPUnlock* GetRandomUnlock(TSubclassOf<UQPCalendarRewards> inClass, int32 index);
	UFUNCTION(BlueprintPure)
	static TArray<UQPUnlock*> GetSlotUnlocks(TSubclassOf<UQPCalendarRewards> inClass);
	UFUNCTION(BlueprintPure)
	static TArray<UQPUnlock*> GetRandomUnlocks(TSubclassOf<UQPCalendarRewards> inClass);

protected:
	/** Reward behind each door of the calendar. A door whose entry is null gets a random one of mRandomUnlocks. */
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPUnlock>> mSlotUnlocks;
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPUnlock>> mRandomUnlocks;
	// Used only by Blueprints
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FItemAmount> mSlotRewards;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FItemAmount> mRandomRewards;
};
