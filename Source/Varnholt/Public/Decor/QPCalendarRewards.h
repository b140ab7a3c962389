#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPCalendarRewards.generated.h"

class UQPUnlock;

/** What lies behind the doors of a calendar. Content declares a class for each kind. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPCalendarRewards : public UObject
{
	GENERATED_BODY()
public:
	// Null for what is not there.
	UFUNCTION(BlueprintPure)
	static UQPUnlock* GetSlotUnlock(TSubclassOf<UQPCalendarRewards> inClass, int32 index);
	UFUNCTION(BlueprintPure)
	static UQPUnlock* GetRandomUnlock(TSubclassOf<UQPCalendarRewards> inClass, int32 index);
	UFUNCTION(BlueprintPure)
	static TArray<UQPUnlock*> GetSlotUnlocks(TSubclassOf<UQPCalendarRewards> inClass);
	UFUNCTION(BlueprintPure)
	static TArray<UQPUnlock*> GetRandomUnlocks(TSubclassOf<UQPCalendarRewards> inClass);

protected:
	/** For each door; where there is none, one of the random ones. */
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPUnlock>> mSlotUnlocks;
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPUnlock>> mRandomUnlocks;
	// For content.
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FItemAmount> mSlotRewards;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FItemAmount> mRandomRewards;
};
