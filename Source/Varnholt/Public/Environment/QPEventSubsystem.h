#pragma once

#include "Common/QPEvents.h"
#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Environment/QPCalendarData.h"
#include "Templates/SubclassOf.h"
#include "QPEventSubsystem.generated.h"

class AQPBuildable;
class UQPCalendarRewards;

/** Season of an event, including the start date and excluding the end date. */
USTRUCT(BlueprintType)
struct FQPEventData
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FSimpleDate mStartDate;
	/** If the season continues after December 31, mYearOffset of this date is 1. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FSimpleDate mEndDate;
};

/**
 * Provides the active seasonal events. They depend on the server's date when a world starts, and do not change while it runs.
 *
 * Hosts can disable events in the game options or with -DisableSeasonalEvents. For tests, -Christmas=DAY starts Christmas on this day of
 * December.
 */
UCLASS()
class VARNHOLT_API AQPEventSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	static AQPEventSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPEventSubsystem* GetEventSubsystem(const UObject* worldContext);

	/** Contains EV_None if there is no event. Empty only before the game begins. */
	UFUNCTION(BlueprintPure)
	TArray<EEvents> GetCurrentEvents() const { return mCurrentEvents; }
	static bool ShouldRunEvent(const FSimpleDate& start, const FSimpleDate& end, const FDateTime& date);
	/** Writes the event date from the command line to out_date. Returns false if there is none. */
	static bool GetOverridenEventDateTime(EEvents event, FDateTime& out_date);

	TSubclassOf<AActor> GetCalendarClassForCurrentEvent() const;
	TSubclassOf<AQPBuildable> GetHubMiniGameClassForCurrentEvent() const;
	UFUNCTION(BlueprintPure)
	bool CanOpenCalendarSlot(EEvents event, int32 slot) const;

	// Data of a calendar: the opened doors, and the items that nobody has taken. Each calendar is identified by its rewards.

	bool GetStoredCalendarData(TSubclassOf<UQPCalendarRewards> rewards, FCalendarData& out_data) const;
	void StoreCalendarData(TSubclassOf<UQPCalendarRewards> rewards, const FCalendarData& data);

	void PostInitializeComponents() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }

protected:
	UPROPERTY(Replicated)
	TArray<EEvents> mCurrentEvents;
	UPROPERTY(EditDefaultsOnly)
	TMap<EEvents, FQPEventData> mEvents;
	UPROPERTY(EditDefaultsOnly)
	TMap<EEvents, TSubclassOf<AActor>> mBuildableCalendarClass;
	/** The entry for EV_None is used if no current event has an entry. */
	UPROPERTY(EditDefaultsOnly)
	TMap<EEvents, TSubclassOf<AQPBuildable>> mHubMiniGameClass;

private:
	void FindCurrentEvents();

	UPROPERTY(SaveGame)
	TMap<TSubclassOf<UQPCalendarRewards>, FCalendarData> mCalendarData;
};
