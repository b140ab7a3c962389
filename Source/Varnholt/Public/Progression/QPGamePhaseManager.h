#pragma once

#include "Framework/QPSubsystem.h"
#include "HAL/CriticalSection.h"
#include "Progression/QPGamePhase.h"
#include "Progression/QPProjectAssembly.h"
#include "Saving/QPSaveInterface.h"
#include "QPGamePhaseManager.generated.h"

class UQPSchematic;

/** Of older saves: what a phase still costs. */
USTRUCT()
struct VARNHOLT_API FPhaseCost
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly, SaveGame)
	EGamePhase GamePhase = EGamePhase::EGP_EarlyGame;
	UPROPERTY(EditDefaultsOnly, SaveGame)
	TArray<FItemAmount> Cost;
};

USTRUCT(BlueprintType)
struct VARNHOLT_API FRemainingPhaseCost
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TSubclassOf<UQPItemDescriptor> ItemClass;
	UPROPERTY(BlueprintReadOnly)
	int32 TotalCost = 0;
	UPROPERTY(BlueprintReadOnly)
	int32 RemainingCost = 0;
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnPayOffOnGamePhase, FRemainingPhaseCost, remainingPhaseCost);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnGamePhaseChanged, EGamePhase, gamePhase);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnCurrentGamePhaseUpdated, UQPGamePhase*, currentGamePhase);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnTargetGamePhaseUpdated, UQPGamePhase*, targetGamePhase);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnGameCompleted);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(
	FOnProjectAssemblyLaunchSequenceValuesUpdated, const TArray<FProjectAssemblyLaunchSequenceValue>&, newValues);

/**
 * Leads the game from phase to phase as their costs are paid. With the last phase, the game is won.
 *
 * The server decides, and clients follow. Phases only go forward, and may be jumped over. The delivery tower pays from factory
 * workers; listeners hear of it on the game thread.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPGamePhaseManager : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	static AQPGamePhaseManager* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPGamePhaseManager* Get(const UObject* worldContext);

	void PostInitializeComponents() override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	// Where the game stands.

	/** Null before the first one. */
	UFUNCTION(BlueprintPure)
	UQPGamePhase* GetCurrentGamePhase() const { return mCurrentGamePhase; }
	/** What players work towards; null in the last phase. */
	UFUNCTION(BlueprintPure)
	UQPGamePhase* GetTargetGamePhase() const { return mTargetGamePhase; }
	UFUNCTION(BlueprintPure)
	EGamePhase GetGamePhase() const { return GetEnum(mCurrentGamePhase); }
	UFUNCTION(BlueprintPure)
	bool GetGameIsCompleted() const { return mIsGameCompleted; }
	bool IsLastGamePhaseReached() const { return !mTargetGamePhase && IsLast(mCurrentGamePhase); }
	/** The target is paid. */
	bool ReadyToGoToNextGamePhase() const;

	// Which phases there are.

	/** Without a manager, as in a menu, all of them. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static TArray<UQPGamePhase*> GetCurrentAndRemainingGamePhases(UObject* worldContext);
	/** The first one that reaches so far, or null. */
	UFUNCTION(BlueprintPure)
	UQPGamePhase* GetGamePhaseFromTechTier(int32 tier) const;
	UFUNCTION(BlueprintPure)
	EGamePhase GetGamePhaseForTechTier(int32 tier) const { return GetEnum(GetGamePhaseFromTechTier(tier)); }
	UFUNCTION(BlueprintPure)
	UQPGamePhase* GetGamePhaseFromSchematic(TSubclassOf<UQPSchematic> schematic) const;
	UFUNCTION(BlueprintPure)
	EGamePhase GetGamePhaseForSchematic(TSubclassOf<UQPSchematic> schematic) const
	{
		return GetEnum(GetGamePhaseFromSchematic(schematic));
	}
	UFUNCTION(BlueprintPure)
	UQPGamePhase* GetGamePhaseFromGamePhaseEnum(EGamePhase gamePhase) const;
	int32 GetGamePhaseIndexFromGamePhase(const UQPGamePhase* gamePhase) const;
	UFUNCTION(BlueprintPure)
	FText GetGamePhaseName(EGamePhase gamePhase) const;
	UFUNCTION(BlueprintPure)
	int32 GetLastTechTierForGamePhase(EGamePhase gamePhase) const;

	// Costs. Out-arrays are added to. Where the rules make progress free, there are none.

	UFUNCTION(BlueprintCallable)
	void GetBaseCostForGamePhase(EGamePhase gamePhase, TArray<FItemAmount>& out_cost) const;
	/** What is left of the target's; of another phase, all that the target costs. */
	UFUNCTION(BlueprintCallable)
	void GetCostForGamePhase(EGamePhase gamePhase, TArray<FItemAmount>& out_cost) const;
	UFUNCTION(BlueprintCallable)
	void GetRemainingPhaseCosts(TArray<FRemainingPhaseCost>& out_costs) const;

	// Server: going on.

	/**
	 * Any thread. Takes as much as the target still needs of it, and says how much that was.
	 */
	UFUNCTION(BlueprintCallable)
	int32 PayOffOnTargetGamePhase(FItemAmount amount);
	/** Any thread. Whether the target still needs one of it. */
	bool NeedsItem(TSubclassOf<UQPItemDescriptor> item) const;
	/** Once the target is paid; else nothing happens. */
	void GoToNextGamePhase();
	/** A later one, whatever it costs. False for all others. */
	bool UpdateCurrentGamePhase(UQPGamePhase* newGamePhase);
	bool SetGamePhaseFromGamePhaseIndex(int32 index);
	void SetGamePhaseForTier(int32 tier);
	/** Brings the last phase, too. */
	UFUNCTION(BlueprintCallable)
	void SetGameIsCompleted();

	// For cheats.

	void UnlockAllGamePhases();
	void ResetGamePhase();
	void Debug_DumpStateToLog() const;

	// What the scene of the launch remembers.

	UFUNCTION(BlueprintPure)
	bool GetProjectAssemblyLaunchSequenceValue(uint8 key, FProjectAssemblyLaunchSequenceValue& out_value) const;
	void StoreProjectAssemblyLaunchSequenceValue(const FProjectAssemblyLaunchSequenceValue& value);

	UPROPERTY(BlueprintAssignable)
	FOnPayOffOnGamePhase mOnPayOffOnGamePhase;
	/** Server. */
	UPROPERTY(BlueprintAssignable)
	FOnGamePhaseChanged mOnGamePhaseChanged;
	/** On every machine, as the next ones. */
	UPROPERTY(BlueprintAssignable)
	FOnCurrentGamePhaseUpdated mOnCurrentGamePhaseUpdated;
	UPROPERTY(BlueprintAssignable)
	FOnTargetGamePhaseUpdated mOnTargetGamePhaseUpdated;
	UPROPERTY(BlueprintAssignable)
	FOnGameCompleted mOnGameCompleted;
	/** Clients. */
	UPROPERTY(BlueprintAssignable)
	FOnProjectAssemblyLaunchSequenceValuesUpdated mOnProjectAssemblyLaunchSequenceValuesUpdated;

private:
	static EGamePhase GetEnum(const UQPGamePhase* phase) { return phase ? phase->mGamePhase : EGamePhase::EGP_NA; }
	bool IsLast(const UQPGamePhase* phase) const
	{
		return phase && !mCachedGamePhases.IsEmpty() && phase == mCachedGamePhases.Last();
	}
	bool ComesNext(const UQPGamePhase* phase) const { return phase && (!mCurrentGamePhase || *phase > *mCurrentGamePhase); }
	bool IsProgressFree() const;
	const FItemAmount* FindTargetCost(TSubclassOf<UQPItemDescriptor> item) const;
	int32 GetPaid(TSubclassOf<UQPItemDescriptor> item) const;
	/** The one after the current phase, as content has them now. What was paid for another one is gone. */
	void FindTarget();
	void TellOfPhases();
	void SetTelemetryState(const FString& phase) const;
	UFUNCTION()
	void SubmitGamePhaseTelemetry(UQPGamePhase* phase);

	UFUNCTION()
	void OnRep_CurrentGamePhase();
	UFUNCTION()
	void OnRep_TargetGamePhase();
	UFUNCTION()
	void OnRep_TargetGamePhasePaidOffCosts(const TArray<FItemAmount>& previous);
	UFUNCTION()
	void OnRep_ProjectAssemblyLaunchSequenceValues();
	UFUNCTION()
	void OnRep_IsGameCompleted();

	/** Of older saves; EGP_NA in new ones. */
	UPROPERTY(SaveGame)
	EGamePhase mGamePhase = EGamePhase::EGP_NA;
	/** Of older saves: what was still to pay. Content has all that it was. */
	UPROPERTY(EditDefaultsOnly, SaveGame)
	TArray<FPhaseCost> mGamePhaseCosts;

	/** In their order. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<UQPGamePhase>> mCachedGamePhases;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CurrentGamePhase)
	TObjectPtr<UQPGamePhase> mCurrentGamePhase;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_TargetGamePhase)
	TObjectPtr<UQPGamePhase> mTargetGamePhase;
	/** Each kind of item once. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_TargetGamePhasePaidOffCosts)
	TArray<FItemAmount> mTargetGamePhasePaidOffCosts;
	/** Each key once. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_ProjectAssemblyLaunchSequenceValues)
	TArray<FProjectAssemblyLaunchSequenceValue> mPALaunchSequenceValues;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_IsGameCompleted)
	bool mIsGameCompleted = false;

	/** Two towers may pay at the same time. */
	mutable FCriticalSection mPaymentLock;
};
