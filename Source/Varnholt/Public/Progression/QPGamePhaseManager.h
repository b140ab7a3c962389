#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "HAL/CriticalSection.h"
#include "Progression/QPGamePhase.h"
#include "Progression/QPProjectAssembly.h"
#include "QPGamePhaseManager.generated.h"

class UQPSchematic;

/** Remaining cost of a phase. Used only in older saves. */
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
 * Moves the game from phase to phase as players pay the costs. Players win by reaching the last phase.
 *
 * Only the server changes the phase. The game can skip phases, but never goes back. Delegates are called on the game thread.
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

	// Current state

	/** Null before the first phase. */
	UFUNCTION(BlueprintPure)
	UQPGamePhase* GetCurrentGamePhase() const { return mCurrentGamePhase; }
	/** Phase that players work towards; null in the last phase. */
	UFUNCTION(BlueprintPure)
	UQPGamePhase* GetTargetGamePhase() const { return mTargetGamePhase; }
	UFUNCTION(BlueprintPure)
	EGamePhase GetGamePhase() const { return GetEnum(mCurrentGamePhase); }
	UFUNCTION(BlueprintPure)
	bool GetGameIsCompleted() const { return mIsGameCompleted; }
	bool IsLastGamePhaseReached() const { return !mTargetGamePhase && IsLast(mCurrentGamePhase); }
	/** Returns true if the cost of the target phase is paid. */
	bool ReadyToGoToNextGamePhase() const;

	// Lists of phases

	/** Returns the current phase and all later ones. Without a manager, returns all phases. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static TArray<UQPGamePhase*> GetCurrentAndRemainingGamePhases(UObject* worldContext);
	/** Returns the first phase that includes this tier, or null. */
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

	// Costs, appended to the out-array. GetBaseCostForGamePhase and GetCostForGamePhase append nothing if the game rules make progress free

	UFUNCTION(BlueprintCallable)
	void GetBaseCostForGamePhase(EGamePhase gamePhase, TArray<FItemAmount>& out_cost) const;
	/** Appends the remaining cost of the target phase, or its full cost if gamePhase is another phase. */
	UFUNCTION(BlueprintCallable)
	void GetCostForGamePhase(EGamePhase gamePhase, TArray<FItemAmount>& out_cost) const;
	UFUNCTION(BlueprintCallable)
	void GetRemainingPhaseCosts(TArray<FRemainingPhaseCost>& out_costs) const;

	// Progress (server only)

	/** Returns the number of items that were needed and taken. Can be called on any thread. */
	UFUNCTION(BlueprintCallable)
	int32 PayOffOnTargetGamePhase(FItemAmount amount);
	/** Returns true if the target phase still needs this item. Can be called on any thread. */
	bool NeedsItem(TSubclassOf<UQPItemDescriptor> item) const;
	/** Makes the target phase the current phase if its cost is paid. Otherwise, does nothing. */
	void GoToNextGamePhase();
	/** Goes to a later phase without payment. Returns false if newGamePhase is the current phase or an earlier one. */
	bool UpdateCurrentGamePhase(UQPGamePhase* newGamePhase);
	bool SetGamePhaseFromGamePhaseIndex(int32 index);
	void SetGamePhaseForTier(int32 tier);
	/** Completes the game, and goes to the last phase. */
	UFUNCTION(BlueprintCallable)
	void SetGameIsCompleted();

	// Cheats

	void UnlockAllGamePhases();
	void ResetGamePhase();
	void Debug_DumpStateToLog() const;

	UFUNCTION(BlueprintPure)
	bool GetProjectAssemblyLaunchSequenceValue(uint8 key, FProjectAssemblyLaunchSequenceValue& out_value) const;
	void StoreProjectAssemblyLaunchSequenceValue(const FProjectAssemblyLaunchSequenceValue& value);

	UPROPERTY(BlueprintAssignable)
	FOnPayOffOnGamePhase mOnPayOffOnGamePhase;
	/** Called when the current phase has changed, like mOnCurrentGamePhaseUpdated, but only on the server. */
	UPROPERTY(BlueprintAssignable)
	FOnGamePhaseChanged mOnGamePhaseChanged;
	/** Called on server and clients after the phase has changed. */
	UPROPERTY(BlueprintAssignable)
	FOnCurrentGamePhaseUpdated mOnCurrentGamePhaseUpdated;
	UPROPERTY(BlueprintAssignable)
	FOnTargetGamePhaseUpdated mOnTargetGamePhaseUpdated;
	UPROPERTY(BlueprintAssignable)
	FOnGameCompleted mOnGameCompleted;
	/** Called only on clients, when they receive new values. */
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
	/** Sets the phase after the current one as the target. Discards payments that were made for another target. */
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

	/** Used only to load older saves. EGP_NA in new saves. */
	UPROPERTY(SaveGame)
	EGamePhase mGamePhase = EGamePhase::EGP_NA;
	/** Only used to load older saves, which contain the remaining costs. The class defaults contain the full costs. */
	UPROPERTY(EditDefaultsOnly, SaveGame)
	TArray<FPhaseCost> mGamePhaseCosts;

	/** All phases, in the order in which players reach them. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<UQPGamePhase>> mCachedGamePhases;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CurrentGamePhase)
	TObjectPtr<UQPGamePhase> mCurrentGamePhase;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_TargetGamePhase)
	TObjectPtr<UQPGamePhase> mTargetGamePhase;
	/** Items that players have already paid for the target phase. One entry for each item class. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_TargetGamePhasePaidOffCosts)
	TArray<FItemAmount> mTargetGamePhasePaidOffCosts;
	/** Numbers that Blueprint classes store for the launch sequence, one for each key. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_ProjectAssemblyLaunchSequenceValues)
	TArray<FProjectAssemblyLaunchSequenceValue> mPALaunchSequenceValues;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_IsGameCompleted)
	bool mIsGameCompleted = false;

	/** Guards the payments, because two space elevators may pay at the same time. */
	mutable FCriticalSection mPaymentLock;
};
