#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Engine/TimerHandle.h"
#include "Progression/QPResearchTree.h"
#include "QPResearchManager.generated.h"

class AQPBuildable;
class AQPCharacterPlayer;
class UQPHardDrive;
class UQPInventoryComponent;
class UQPSchematic;

UENUM(BlueprintType)
enum class EResearchState : uint8
{
	ERS_NotResearching,
	ERS_Researching,
};

/** Research that a player has paid for. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FResearchData
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadOnly)
	TSubclassOf<UQPSchematic> Schematic;
	/** Tree in which the research was started; may be null. */
	UPROPERTY(SaveGame, BlueprintReadOnly)
	TSubclassOf<UQPResearchTree> InitiatingResearchTree;
	/** Only for the research of a hard drive: schematics from which players will choose one as reward. */
	UPROPERTY(SaveGame, BlueprintReadOnly)
	TArray<TSubclassOf<UQPSchematic>> PendingRewards;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	int32 PendingRewardsRerollsExecuted = 0;
};

/** Research in progress. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FResearchTime
{
	GENERATED_BODY()

	FTimerHandle TimerHandle;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	FResearchData ResearchData;
	/** Remaining seconds. Only used in saves. */
	UPROPERTY(SaveGame, NotReplicated, BlueprintReadOnly)
	float ResearchCompleteTimestamp = 0.f;
	/** Server time at which the research ends, in seconds. */
	UPROPERTY()
	double EndTime = 0.;
};

/** A researched hard drive from which no schematic has been chosen yet. */
USTRUCT()
struct VARNHOLT_API FHardDriveData
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	int32 HardDriveID = INDEX_NONE;
	UPROPERTY(SaveGame)
	TArray<TSubclassOf<UQPSchematic>> PendingRewards;
	UPROPERTY(SaveGame)
	int32 PendingRewardsRerollsExecuted = 0;
	/** Object for the UI, created on demand. */
	UPROPERTY(Transient, NotReplicated)
	TObjectPtr<UQPHardDrive> HardDrive;
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FResearchStartedDelegate, TSubclassOf<UQPSchematic>, schematic);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FResearchCompletedDelegate, TSubclassOf<UQPSchematic>, schematic);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FResearchStateChangedDelegate, EResearchState, researchState);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FResearchResultsClaimedDelegate, TSubclassOf<UQPSchematic>, schematic);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FResearchTreeUnlockedDelegate, TSubclassOf<UQPResearchTree>, researchTree);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnUnclaimedHardDrivesUpdated);

/**
 * Runs the research that players start. Research is paid at the start, takes some time, and then waits until a player claims it.
 *
 * Claimed hard drives are stored here until players choose one of their rewards (QPResearchManagerHardDrives.cpp).
 * QPResearchManagerTrees.cpp decides which research trees players see.
 */
UCLASS()
class VARNHOLT_API AQPResearchManager : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	static AQPResearchManager* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPResearchManager* Get(const UObject* worldContext);

	void PreInitializeComponents() override;
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	// Requests by players. Players pay only if the request is granted

	UFUNCTION(BlueprintCallable)
	void InitiateResearch(APlayerController* playerController, TSubclassOf<UQPSchematic> schematic,
		TSubclassOf<UQPResearchTree> initiatingResearchTree);
	UFUNCTION(BlueprintCallable)
	void ClaimResearchResults(APlayerController* playerController, TSubclassOf<UQPSchematic> schematic);

	/** Returns true if the research can start now. Hard drives only need alternate schematics that they can still offer. */
	UFUNCTION(BlueprintPure)
	bool CanResearchBeInitiated(TSubclassOf<UQPSchematic> schematic) const;
	UFUNCTION(BlueprintPure)
	bool CanAffordResearch(UQPInventoryComponent* playerInventory, TSubclassOf<UQPSchematic> schematic) const;

	UFUNCTION(BlueprintPure)
	bool IsAnyResearchBeingConducted() const { return !mOngoingResearch.IsEmpty(); }
	UFUNCTION(BlueprintPure)
	EResearchState GetCurrentResearchState() const;
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPSchematic> GetResearchBeingConducted() const;
	UFUNCTION(BlueprintPure)
	bool IsResearchBeingConducted(TSubclassOf<UQPSchematic> schematic) const;
	/** Remaining seconds; -1 if the schematic is not being researched. */
	UFUNCTION(BlueprintPure)
	float GetOngoingResearchTimeLeft(TSubclassOf<UQPSchematic> schematic) const;
	UFUNCTION(BlueprintPure)
	bool IsResearchComplete(TSubclassOf<UQPSchematic> schematic) const { return FindCompleted(schematic) != nullptr; }
	UFUNCTION(BlueprintPure)
	bool ContainsAnyCompletedResearch() const { return !mCompletedResearch.IsEmpty(); }
	/** This function and GetPendingRewards append to their arrays. */
	UFUNCTION(BlueprintCallable)
	void GetAllCompletedResearch(TArray<TSubclassOf<UQPSchematic>>& out_schematics) const;
	UFUNCTION(BlueprintCallable)
	void GetPendingRewards(TSubclassOf<UQPSchematic> schematic, TArray<TSubclassOf<UQPSchematic>>& out_rewards) const;
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPResearchTree> GetInitiatingResearchTree(TSubclassOf<UQPSchematic> schematic) const;
	UFUNCTION(BlueprintPure)
	bool CanConductMultipleResearch() const { return mCanConductMultipleResearch; }
	/** Ends the research of this schematic immediately. Called by the research timer and by cheats. */
	void OnResearchTimerComplete(TSubclassOf<UQPSchematic> schematic);

	/** Appends to the array. */
	UFUNCTION(BlueprintCallable)
	void GetAllResearchTrees(TArray<TSubclassOf<UQPResearchTree>>& out_researchTrees) const
	{
		out_researchTrees.Append(mAvailableResearchTrees);
	}
	UFUNCTION(BlueprintPure)
	bool IsResesearchTreeUnlocked(TSubclassOf<UQPResearchTree> researchTree) const
	{
		return mUnlockedResearchTrees.Contains(researchTree);
	}
	UFUNCTION(BlueprintPure)
	bool IsResesearchTreeStarted(TSubclassOf<UQPResearchTree> researchTree) const;
	/** Returns true if all schematics of the tree are purchased, not counting schematicToIgnore. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContextObject"))
	static bool IsTreeFullyResearched(
		UObject* worldContextObject, TSubclassOf<UQPResearchTree> researchTree, TSubclassOf<UQPSchematic> schematicToIgnore);
	/** Server only, like the next two functions. */
	void UnlockResearchTree(TSubclassOf<UQPResearchTree> researchTree);
	void UnlockAllResearchTrees();
	/** Unlocks the trees whose dependencies are met. Runs once per second. */
	void UpdateUnlockedResearchTrees();

	/** True if players have built the building for research (mMAMClass). */
	UFUNCTION(BlueprintPure)
	bool IsActivated() const { return mIsActivated; }
	void SetActivated(bool inActivate) { mIsActivated = inActivate; }
	/** Server only. Activates research if the building is of class mMAMClass and not inside a blueprint designer. */
	void OnBuildingBuiltGlobal(const AQPBuildable* buildable);

	// Researched hard drives from which players have not chosen a schematic yet

	/** Appends one object for each hard drive to the array. Creates the objects that do not exist yet. */
	UFUNCTION(BlueprintCallable)
	void GetUnclaimedHardDrives(TArray<UQPHardDrive*>& out_HardDrives);
	/** Appends to the array. */
	void GetPendingRewardsForHardDrive(int32 hardDriveID, TArray<TSubclassOf<UQPSchematic>>& out_rewards) const;
	bool HasRerollsLeftForHardDrive(int32 hardDriveID) const;
	/** Returns true if there are alternate schematics that no player has and no hard drive offers. */
	bool CanRerollHardDrives() const { return mCanRerollHardDrives; }
	void ClaimHardDrive(APlayerController* playerController, const UQPHardDrive* hardDrive, TSubclassOf<UQPSchematic> schematic);
	void RerollHardDriveRewards(APlayerController* playerController, int32 hardDriveID);
	/**
	 * Adds up to numSchematics random alternate schematics. If there are too few, also uses schematicsToExclude. Returns false if only
	 * excluded schematics are left.
	 */
	bool GetAvailableAlternateSchematics(TArray<TSubclassOf<UQPSchematic>> schematicsToExclude, int32 numSchematics,
		TArray<TSubclassOf<UQPSchematic>>& out_schematics) const;

	/** Called on the server. */
	UPROPERTY(BlueprintAssignable)
	FResearchStartedDelegate ResearchStartedDelegate;
	/** Called on the server and all clients, like the next three delegates. */
	UPROPERTY(BlueprintAssignable)
	FResearchCompletedDelegate ResearchCompletedDelegate;
	UPROPERTY(BlueprintAssignable)
	FResearchStateChangedDelegate ResearchStateChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FResearchResultsClaimedDelegate ResearchResultsClaimedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnUnclaimedHardDrivesUpdated OnUnclaimedHardDrivesUpdated;
	/** Called on the server. */
	UPROPERTY(BlueprintAssignable)
	FResearchTreeUnlockedDelegate ResearchTreeUnlockedDelegate;
	TMulticastDelegate<void(const TArray<TSubclassOf<UQPResearchTree>>&)> mOnResearchTreesPopulated;

protected:
	void PopulateResearchTreeList();
	bool CanAddToAvailableResearchTrees(TSubclassOf<UQPResearchTree> researchTree) const;
	void StartResearch(APlayerController* playerController, TSubclassOf<UQPSchematic> schematic,
		TSubclassOf<UQPResearchTree> initiatingResearchTree);
	void GeneratePendingReward(APlayerController* playerController, FResearchData& researchData);

	UFUNCTION(NetMulticast, Reliable)
	void Multicast_ResearchCompleted(TSubclassOf<UQPSchematic> research);
	UFUNCTION(NetMulticast, Reliable)
	void NetMulticast_OnResearchResultClaimed(TSubclassOf<UQPSchematic> schematic);
	UFUNCTION(NetMulticast, Reliable)
	void NetMulticast_AddHardDrive(int32 hardDriveID, const TArray<TSubclassOf<UQPSchematic>>& schematics);
	UFUNCTION(NetMulticast, Reliable)
	void NetMulticast_RerollHardDrive(int32 hardDriveID, const TArray<TSubclassOf<UQPSchematic>>& newSchematics);
	UFUNCTION(NetMulticast, Reliable)
	void NetMulticast_ClaimHardDrive(int32 hardDriveID, TSubclassOf<UQPSchematic> schematic);

private:
	friend class UQPResearchManagerRemoteCallObject;

	double GetServerTime() const;
	const FResearchTime* FindOngoing(TSubclassOf<UQPSchematic> schematic) const;
	const FResearchData* FindCompleted(TSubclassOf<UQPSchematic> schematic) const;
	bool PayForResearch(UQPInventoryComponent* playerInventory, TSubclassOf<UQPSchematic> schematic) const;
	void BeginOngoing(const FResearchData& data, float seconds);
	void TellOfFinishedTrees(const FResearchData& research);
	UFUNCTION()
	void OnRep_OngoingResearch();
	bool AreResearchTreeUnlockDependeciesMet(TSubclassOf<UQPResearchTree> researchTree) const;

	FHardDriveData* FindHardDrive(int32 hardDriveID);
	const FHardDriveData* FindHardDrive(int32 hardDriveID) const
	{
		return const_cast<AQPResearchManager*>(this)->FindHardDrive(hardDriveID);
	}
	UQPHardDrive* AddHardDriveObject(int32 hardDriveID);
	static void GiveHardDriveToPlayer(AQPCharacterPlayer* character);
	/** Called after loading. Removes schematics that no longer exist from hard drives. Empty hard drives get new schematics. */
	void ReplaceLostRewards();
	/** Stores a researched hard drive until players choose one of its rewards. */
	void ProcessCompletedHardDriveResearch(TSubclassOf<UQPSchematic> schematic);
	void Internal_ClaimHardDrive(
		APlayerController* playerController, int32 hardDriveID, TSubclassOf<UQPSchematic> chosenSchematic);
	UFUNCTION()
	void UpdateCanRerollHardDrive(TSubclassOf<UQPSchematic> dummySchematic);
	void SubmitResearchCompletedTelemetry(
		const TArray<TSubclassOf<UQPSchematic>>& schematics, TSubclassOf<UQPSchematic> chosenSchematic) const;

	/** If false, research has to be claimed before the next one starts. Hard drives are exempt. */
	UPROPERTY(EditDefaultsOnly)
	bool mCanConductMultipleResearch = false;
	/** Research becomes available when players build a building of exactly this class. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildable> mMAMClass;

	/** All research trees, except those for seasonal events that are not active. */
	UPROPERTY(Transient, Replicated)
	TArray<TSubclassOf<UQPResearchTree>> mAvailableResearchTrees;
	UPROPERTY(SaveGame, Replicated)
	TArray<TSubclassOf<UQPResearchTree>> mUnlockedResearchTrees;
	/** Research that waits to be claimed. */
	UPROPERTY(SaveGame, Replicated)
	TArray<FResearchData> mCompletedResearch;
	UPROPERTY(ReplicatedUsing = OnRep_OngoingResearch)
	TArray<FResearchTime> mOngoingResearch;
	UPROPERTY(SaveGame)
	TArray<FResearchTime> mSavedOngoingResearch;
	UPROPERTY(SaveGame, Replicated)
	bool mIsActivated = false;

	/** Replicated to each client only once. Later changes are sent by multicast functions. */
	UPROPERTY(SaveGame, Replicated)
	TArray<FHardDriveData> mUnclaimedHardDriveData;
	UPROPERTY(SaveGame)
	int32 mLastUsedHardDriveID = 0;
	UPROPERTY(Transient, Replicated)
	bool mCanRerollHardDrives = false;
};
