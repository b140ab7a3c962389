#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "Misc/DateTime.h"
#include "QPCalendarData.generated.h"

/** A date whose year is relative to the current year. */
USTRUCT(BlueprintType)
struct FSimpleDate
{
	GENERATED_BODY()

	/** Midnight of the date. A day that the month does not have becomes the last day of the month. */
	FDateTime GetDateTime(int32 presentYear = FDateTime::Now().GetYear()) const
	{
		const int32 year = presentYear + mYearOffset;
		const int32 month = FMath::Clamp(mMonth, 1, 12);
		return FDateTime(year, month, FMath::Clamp(mDay, 1, FDateTime::DaysInMonth(year, month)));
	}

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	int32 mYearOffset = 0;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	int32 mMonth = 1;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	int32 mDay = 1;
};

/** Saved state of a calendar that has a door with a reward for each day. */
USTRUCT()
struct FCalendarData
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TArray<FInventoryStack> InventoryStacks;
	UPROPERTY(SaveGame)
	TArray<int32> OpenedSlotsInCalendar;
	UPROPERTY(SaveGame)
	TMap<int32, int32> InventoryIndexToRandomRewardIndexMapping;
};
