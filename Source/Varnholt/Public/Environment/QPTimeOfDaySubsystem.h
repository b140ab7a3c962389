#pragma once

#include "Engine/TimerHandle.h"
#include "Framework/QPSubsystem.h"
#include "Saving/QPSaveInterface.h"
#include "QPTimeOfDaySubsystem.generated.h"

class UMaterialParameterCollection;
class UMaterialParameterCollectionInstance;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FNewDayDelegate, int32, newDayNr);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FDayStateDelegate, bool, isDayTime);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnNumberOfDaysSinceLastDeathChanged, int32, newDaysSinceLastDeath);

/**
 * The world's clock: game seconds since midnight, and the days that have passed.
 *
 * Day and night each take a set number of real minutes, so hours pass faster in the one than in the other. Every machine runs
 * a clock of its own; the server publishes its time now and then, and clients keep how far they were off.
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

	// The time of day.

	/** Since midnight. */
	UFUNCTION(BlueprintPure)
	float GetDaySeconds() const { return GetAdjustedDaySeconds(); }
	/** From 0 at midnight to 1 at the next. */
	UFUNCTION(BlueprintPure)
	float GetNormalizedTimeOfDay() const { return GetAdjustedDaySeconds() / SECONDS_PER_DAY; }
	UFUNCTION(BlueprintPure)
	float GetTimeOfDayHours() const { return GetAdjustedDaySeconds() / SECONDS_PER_HOUR; }
	/** Whole hours, as a clock shows them, with the minutes and seconds below. */
	UFUNCTION(BlueprintPure)
	int32 GetHours() const;
	UFUNCTION(BlueprintPure)
	int32 GetMinutes() const;
	UFUNCTION(BlueprintPure)
	float GetSeconds() const;
	/** Whole minutes since midnight. */
	UFUNCTION(BlueprintPure)
	int32 GetDayMinutes() const;
	/** Whole days since the world began. */
	UFUNCTION(BlueprintPure)
	int32 GetPassedDays() const { return mNumberOfPassedDays; }

	// Day and night.

	UFUNCTION(BlueprintPure)
	bool IsDay() const;
	UFUNCTION(BlueprintPure)
	bool IsNight() const { return !IsDay(); }
	/** Rises from 0 at dawn to 1 at noon and falls to 0 at dusk; 0 by night. */
	UFUNCTION(BlueprintPure)
	float GetDayPct() const;
	/** The same for the night. */
	UFUNCTION(BlueprintPure)
	float GetNightPct() const;
	/** How many game seconds the day lasts. */
	UFUNCTION(BlueprintPure)
	float GetDaytimeSeconds() const { return GetDaytimeHours() * SECONDS_PER_HOUR; }
	UFUNCTION(BlueprintPure)
	float GetNighttimeSeconds() const { return GetNighttimeHours() * SECONDS_PER_HOUR; }
	/** In real minutes. */
	float GetDayLength() const { return mDayLengthMinutes; }
	float GetNightLength() const { return mNightLengthMinutes; }

	// Setting it. Server.

	UFUNCTION(BlueprintCallable)
	void SetTimeSpeedMultiplier(float multiplier) { mSpeedMultiplier = multiplier; }
	UFUNCTION(BlueprintImplementableEvent)
	void SetTimeSpeedMultiplierResetTime(int32 resetTime);
	/** Clients follow when the time is published next. */
	void SetDaySeconds(float seconds) { mDaySeconds = seconds; }
	void ForceReplicateTimeToClients() { mReplicatedDaySeconds = mDaySeconds; }

	/** Of any player. */
	UFUNCTION(BlueprintPure)
	int32 GetNumberOfDaysSinceLastDeath() const { return mNumberOfDaysSinceLastDeath; }
	void SetNumberOfDaysSinceLastDeath(int32 days);
	void ResetNumberOfDaysSinceLastDeath() { SetNumberOfDaysSinceLastDeath(0); }

	UPROPERTY(BlueprintAssignable)
	FNewDayDelegate mOnNewDayDelegate;
	/** True at dawn, false at dusk. A world that starts by day says so in its first frame. */
	UPROPERTY(BlueprintAssignable)
	FDayStateDelegate mOnDayStateDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnNumberOfDaysSinceLastDeathChanged mOnNumberOfDaysSinceLastDeathChanged;

protected:
	/** As this machine knows it. */
	float GetAdjustedDaySeconds() const;
	/** Game seconds in a real one. */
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

	/** Real seconds between two times that the server publishes; never when 0. */
	UPROPERTY(EditDefaultsOnly)
	float mSyncronizeTimeOfDayInterval = 5.f;
	/** What a host asks for in the address goes first. */
	UPROPERTY(EditDefaultsOnly, Replicated)
	float mDayLengthMinutes = 3.f;
	UPROPERTY(EditDefaultsOnly, Replicated)
	float mNightLengthMinutes = 1.5f;
	/** Hours of the clock. */
	UPROPERTY(EditDefaultsOnly, Replicated)
	float mDayStartTime = 6.f;
	UPROPERTY(EditDefaultsOnly, Replicated)
	float mNightStartTime = 18.f;
	UPROPERTY(EditAnywhere, Replicated)
	float mSpeedMultiplier = 1.f;
	float mClientDaySecondsOffset = 0.f;
	UPROPERTY(SaveGame)
	float mDaySeconds = 0.f;
	/** Have passed, and are too few to count yet. */
	float mSecondsToAdd = 0.f;
	UPROPERTY(ReplicatedUsing = OnRep_ReplicatedDaySeconds)
	float mReplicatedDaySeconds = 0.f;
	/** -1 until a new world has started. Only the server counts: the clocks of others may pass midnight before or after they hear of it. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_NumberOfPassedDays)
	int32 mNumberOfPassedDays = -1;
	FTimerHandle mSyncTimerHandle;
	/** Real seconds between two times that sounds are told. */
	UPROPERTY(EditDefaultsOnly, Replicated)
	float mRTPCInterval = 20.f;
	float mRTPCTimer = 0.f;
	/** Takes "TimeOfDayCyclePct", "DayPct" and "NightPct". */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialParameterCollection> mTimeOfDayMaterialParameterCollection;
	UPROPERTY(Transient)
	TObjectPtr<UMaterialParameterCollectionInstance> mCachedTimeOfDayMaterialParameterCollection;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_NumberOfDaysSinceLastDeath)
	int32 mNumberOfDaysSinceLastDeath = 0;
	/** Whether the clock runs. */
	UPROPERTY(EditAnywhere, Replicated)
	bool mUpdateTime = true;
	/** What was last told. */
	bool mIsDayTime = false;
};
