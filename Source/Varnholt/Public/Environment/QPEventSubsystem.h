#pragma once

#include "Environment/QPCalendarData.h"
#include "Environment/QPEvents.h"
#include "Framework/QPSubsystem.h"
#include "Saving/QPSaveInterface.h"
#include "Templates/SubclassOf.h"
#include "QPEventSubsystem.generated.h"

class AQPBuildable;
class UQPCalendarRewards;

/** The season of an event: from the first day, which belongs to it, to the last, which does not. */
USTRUCT(BlueprintType)
struct FQPEventData
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FSimpleDate mStartDate;
	/** Of the next year where the season goes over the turn of the year. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FSimpleDate mEndDate;
};

/**
 * Knows which seasonal events are on. The server's date decides when a world begins; it holds for as long as that runs.
 *
 * Hosts switch them off with -DisableSeasonalEvents or an option, and try Christmas with -Christmas=DAY.
 */
UCLASS()
class VARNHOLT_API AQPEventSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	static AQPEventSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPEventSubsystem* GetEventSubsystem(const UObject* worldContext);

	/** Never empty once the game has begun: without any event it is EV_None. */
	UFUNCTION(BlueprintPure)
	TArray<EEvents> GetCurrentEvents() const { return mCurrentEvents; }
	static bool ShouldRunEvent(const FSimpleDate& start, const FSimpleDate& end, const FDateTime& date);
	/** The date that the command line wants the event to have. False when it says nothing of it. */
	static bool GetOverridenEventDateTime(EEvents event, FDateTime& out_date);

	// What belongs to a season: null where none has it.

	TSubclassOf<AActor> GetCalendarClassForCurrentEvent() const;
	TSubclassOf<AQPBuildable> GetHubMiniGameClassForCurrentEvent() const;
	UFUNCTION(BlueprintPure)
	bool CanOpenCalendarSlot(EEvents event, int32 slot) const;

	// How players left the calendar of such rewards.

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
	/** The entry of no event counts whenever there is no other. */
	UPROPERTY(EditDefaultsOnly)
	TMap<EEvents, TSubclassOf<AQPBuildable>> mHubMiniGameClass;

private:
	void FindCurrentEvents();

	UPROPERTY(SaveGame)
	TMap<TSubclassOf<UQPCalendarRewards>, FCalendarData> mCalendarData;
};
