#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Engine/TimerHandle.h"
#include "QPTimeOfDaySubsystem.generated.h"

class UMaterialParameterCollection;
class UMaterialParameterCollectionInstance;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FNewDayDelegate, int32, newDayNr);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FDayStateDelegate, bool, isDayTime);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnNumberOfDaysSinceLastDeathChanged, int32, newDaysSinceLastDeath);

/**
 * Clock of the world: the game seconds since midnight, and the number of passed days.
 *
 * Day and night have separate durations in real minutes, so time may pass at different speeds. The server and each client run their own
 * clock. Clients store their offset from the server's time.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPTimeOfDaySubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	static constexpr float SECONDS_PER_MINUTE = 60.f;
	static constexpr float MINUTES_PER_HOUR = 60.f;
	static constexpr float MINUTES_PER_DAY = 1440.f;
	static constexpr float SECONDS_PER_HOUR = 3600.f;
	static constexpr float SECONDS_PER_DAY = 86400.f;

	AQPTimeOfDaySubsystem();

	static AQPTimeOfDaySubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPTimeOfDaySubsystem* Get(const UObject* worldContext);

	void BeginPlay() override;
	void Tick(float deltaTime) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;
	bool ShouldSave_Implementation() const override { return true; }

	// Time of day

	/** Game seconds since midnight. */
	UFUNCTION(BlueprintPure)
	float GetDaySeconds() const { return GetAdjustedDaySeconds(); }
	/** From 0 at midnight to 1 at the next midnight. */
	UFUNCTION(BlueprintPure)
	float GetNormalizedTimeOfDay() const { return GetAdjustedDaySeconds() / SECONDS_PER_DAY; }
	UFUNCTION(BlueprintPure)
	float GetTimeOfDayHours() const { return GetAdjustedDaySeconds() / SECONDS_PER_HOUR; }
	/** Full hours of the current time. GetMinutes() and GetSeconds() return the minutes and seconds of the same time. */
	UFUNCTION(BlueprintPure)
	int32 GetHours() const;
	UFUNCTION(BlueprintPure)
	int32 GetMinutes() const;
	UFUNCTION(BlueprintPure)
	float GetSeconds() const;
	/** Full minutes since midnight. */
	UFUNCTION(BlueprintPure)
	int32 GetDayMinutes() const;
	/** Number of full days since the world began. */
	UFUNCTION(BlueprintPure)
	int32 GetPassedDays() const { return mNumberOfPassedDays; }

	UFUNCTION(BlueprintPure)
	bool IsDay() const;
	UFUNCTION(BlueprintPure)
	bool IsNight() const { return !IsDay(); }
	/** Rises from 0 at dawn to 1 at noon and falls to 0 at dusk; 0 by night. */
	UFUNCTION(BlueprintPure)
	float GetDayPct() const;
	/** Rises from 0 at dusk to 1 in the middle of the night and falls to 0 at dawn; 0 by day. */
	UFUNCTION(BlueprintPure)
	float GetNightPct() const;
	/** Time from dawn to dusk in game seconds. */
	UFUNCTION(BlueprintPure)
	float GetDaytimeSeconds() const { return GetDaytimeHours() * SECONDS_PER_HOUR; }
	UFUNCTION(BlueprintPure)
	float GetNighttimeSeconds() const { return GetNighttimeHours() * SECONDS_PER_HOUR; }
	/** Length of the day and of the night in real minutes. */
	float GetDayLength() const { return mDayLengthMinutes; }
	float GetNightLength() const { return mNightLengthMinutes; }

	// Setting the time (server only)

	UFUNCTION(BlueprintCallable)
	void SetTimeSpeedMultiplier(float multiplier) { mSpeedMultiplier = multiplier; }
	UFUNCTION(BlueprintImplementableEvent)
	void SetTimeSpeedMultiplierResetTime(int32 resetTime);
	/** Sets the time on the server. Clients receive it with the next regular update. */
	void SetDaySeconds(float seconds) { mDaySeconds = seconds; }
	void ForceReplicateTimeToClients() { mReplicatedDaySeconds = mDaySeconds; }

	/** Days since any player last died. */
	UFUNCTION(BlueprintPure)
	int32 GetNumberOfDaysSinceLastDeath() const { return mNumberOfDaysSinceLastDeath; }
	void SetNumberOfDaysSinceLastDeath(int32 days);
	void ResetNumberOfDaysSinceLastDeath() { SetNumberOfDaysSinceLastDeath(0); }

	UPROPERTY(BlueprintAssignable)
	FNewDayDelegate mOnNewDayDelegate;
	/** Passes true at dawn and false at dusk. Also called in the first frame of a world that starts by day. */
	UPROPERTY(BlueprintAssignable)
	FDayStateDelegate mOnDayStateDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnNumberOfDaysSinceLastDeathChanged mOnNumberOfDaysSinceLastDeathChanged;

protected:
	/** Game seconds since midnight, corrected by the client's offset from the server. */
	float GetAdjustedDaySeconds() const;
	/** Game seconds for each real second. */
	float GetDaytimeSpeed() const;
	float GetNighttimeSpeed() const;
	float GetGameDeltaTime(float deltaTime) const;
	void UpdateServerDaySeconds() { ForceReplicateTimeToClients(); }

	UFUNCTION()
	void OnRep_ReplicatedDaySeconds() { mClientDaySecondsOffset = mReplicatedDaySeconds - mDaySeconds; }
	UFUNCTION()
	void OnRep_NumberOfPassedDays(int32 before);
	UFUNCTION()
	void OnRep_NumberOfDaysSinceLastDeath() { mOnNumberOfDaysSinceLastDeathChanged.Broadcast(mNumberOfDaysSinceLastDeath); }

private:
	float GetDaytimeHours() const;
	float GetNighttimeHours() const;
	void BeginNewDay();
	void TellSounds();
	void TellMaterials();

	/** Real seconds between two updates that the server sends. 0 disables the updates. */
	UPROPERTY(EditDefaultsOnly)
	float mSyncronizeTimeOfDayInterval = 5.f;
	/** Length of the day in real minutes. Overridden if the host sets it in the game options. */
	UPROPERTY(EditDefaultsOnly, Replicated)
	float mDayLengthMinutes = 3.f;
	/** Length of the night in real minutes. Overridden if the host sets it in the game options. */
	UPROPERTY(EditDefaultsOnly, Replicated)
	float mNightLengthMinutes = 1.5f;
	/** Clock time at which the day begins, in hours. */
	UPROPERTY(EditDefaultsOnly, Replicated)
	float mDayStartTime = 6.f;
	/** Clock time at which the night begins, in hours. */
	UPROPERTY(EditDefaultsOnly, Replicated)
	float mNightStartTime = 18.f;
	UPROPERTY(EditAnywhere, Replicated)
	float mSpeedMultiplier = 1.f;
	float mClientDaySecondsOffset = 0.f;
	UPROPERTY(SaveGame)
	float mDaySeconds = 0.f;
	/** Elapsed time that has not been added to the clock yet, because it is shorter than the smallest step. */
	float mSecondsToAdd = 0.f;
	UPROPERTY(ReplicatedUsing = OnRep_ReplicatedDaySeconds)
	float mReplicatedDaySeconds = 0.f;
	/**
	 * Number of full days since the world was created. -1 until set or received. Counted only on the server, because client clocks differ.
	 */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_NumberOfPassedDays)
	int32 mNumberOfPassedDays = -1;
	FTimerHandle mSyncTimerHandle;
	/** Real seconds between two updates of the sound parameter "TimeOfDay". */
	UPROPERTY(EditDefaultsOnly, Replicated)
	float mRTPCInterval = 20.f;
	float mRTPCTimer = 0.f;
	/** Collection in which the parameters "TimeOfDayCyclePct", "DayPct" and "NightPct" are set. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialParameterCollection> mTimeOfDayMaterialParameterCollection;
	UPROPERTY(Transient)
	TObjectPtr<UMaterialParameterCollectionInstance> mCachedTimeOfDayMaterialParameterCollection;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_NumberOfDaysSinceLastDeath)
	int32 mNumberOfDaysSinceLastDeath = 0;
	/** True if the clock is running. */
	UPROPERTY(EditAnywhere, Replicated)
	bool mUpdateTime = true;
	/** State that was last passed to mOnDayStateDelegate. */
	bool mIsDayTime = false;
};
