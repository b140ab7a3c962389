#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableCalendar.generated.h"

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
