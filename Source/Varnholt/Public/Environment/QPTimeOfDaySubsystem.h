#pragma once

#include "Framework/QPSubsystem.h"
#include "QPTimeOfDaySubsystem.generated.h"

/** Turns the day, the same on every machine. */
UCLASS()
class VARNHOLT_API AQPTimeOfDaySubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static AQPTimeOfDaySubsystem* Get(const UObject* worldContext);

	/** Whole days since the world began. */
	UFUNCTION(BlueprintPure)
	int32 GetPassedDays() const { return mNumberOfPassedDays; }

private:
	UPROPERTY(SaveGame)
	int32 mNumberOfPassedDays = 0;
};
