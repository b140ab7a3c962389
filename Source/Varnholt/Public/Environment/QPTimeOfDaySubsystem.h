#pragma once

#include "Framework/QPSubsystem.h"
#include "QPTimeOfDaySubsystem.generated.h"

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnNumberOfDaysSinceLastDeathChanged, int32, newDaysSinceLastDeath);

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

	/** Of any player. */
	UFUNCTION(BlueprintPure)
	int32 GetNumberOfDaysSinceLastDeath() const { return mNumberOfDaysSinceLastDeath; }
	/** Server. */
	void ResetNumberOfDaysSinceLastDeath() { SetNumberOfDaysSinceLastDeath(0); }
	UPROPERTY(BlueprintAssignable)
	FOnNumberOfDaysSinceLastDeathChanged mOnNumberOfDaysSinceLastDeathChanged;

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

protected:
	void SetNumberOfDaysSinceLastDeath(int32 days);
	UFUNCTION()
	void OnRep_NumberOfDaysSinceLastDeath() { mOnNumberOfDaysSinceLastDeathChanged.Broadcast(mNumberOfDaysSinceLastDeath); }

private:
	UPROPERTY(SaveGame)
	int32 mNumberOfPassedDays = 0;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_NumberOfDaysSinceLastDeath)
	int32 mNumberOfDaysSinceLastDeath = 0;
};
