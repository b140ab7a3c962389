#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableCalendar.generated.h"

class UQPUnlock;

/** What lies behind the doors. Content declares a class for each calendar. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPCalendarRewards : public UObject
{
	GENERATED_BODY()
public:
	/** For each door; where there is none, one of the random ones. */
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPUnlock>> mSlotUnlocks;
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPUnlock>> mRandomUnlocks;
	UPROPERTY(EditDefaultsOnly)
	TArray<FItemAmount> mSlotRewards;
	UPROPERTY(EditDefaultsOnly)
	TArray<FItemAmount> mRandomRewards;
};

/** Has a door for each day before a feast. Stands at the trading post while the season lasts. */
UCLASS()
class VARNHOLT_API AQPBuildableCalendar : public AQPBuildable
{
	GENERATED_BODY()
public:
	/** It comes back with its season. */
	bool ShouldSave_Implementation() const override { return false; }

	UFUNCTION(BlueprintPure)
	int32 GetNumberOfSlotsInCalendar() const { return mNumberOfSlotsInCalendar; }

protected:
	UPROPERTY(EditDefaultsOnly)
	int32 mNumberOfSlotsInCalendar = 25;
};
