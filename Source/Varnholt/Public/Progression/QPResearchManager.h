#pragma once

#include "Engine/TimerHandle.h"
#include "Framework/QPSubsystem.h"
#include "Progression/QPResearchTree.h"
#include "Saving/QPSaveInterface.h"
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

/** One research that somebody has paid for. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FResearchData
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadOnly)
	TSubclassOf<UQPSchematic> Schematic;
	/** From which it was started; maybe none. */
	UPROPERTY(SaveGame, BlueprintReadOnly)
	TSubclassOf<UQPResearchTree> InitiatingResearchTree;
	/** Of a hard drive: what players will choose from. */
	UPROPERTY(SaveGame, BlueprintReadOnly)
	TArray<TSubclassOf<UQPSchematic>> PendingRewards;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	int32 PendingRewardsRerollsExecuted = 0;
};

/** One that is under way. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FResearchTime
{
	GENERATED_BODY()

	FTimerHandle TimerHandle;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	FResearchData ResearchData;
	/** By the server's clock. In a save: the seconds that are left. */
	UPROPERTY(SaveGame, BlueprintReadOnly)
	float ResearchCompleteTimestamp = 0.f;
};

/** A hard drive that has been read, until somebody has chosen. */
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
	/** What windows show; made when one asks. */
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
 * Runs the research that players start. It is paid at once, takes its time, and waits until somebody claims it: then the schematic
 * manager gives it.
 *
 * Hard drives are research, too: once claimed, they lie here with a few alternate recipes each, and players choose one
 * (QPResearchManagerHardDrives.cpp). Which trees players see is in QPResearchManagerTrees.cpp. Requests may be made on any machine.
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

	// Requests. What is refused costs nothing.

	UFUNCTION(BlueprintCallable)
	void InitiateResearch(APlayerController* playerController, TSubclassOf<UQPSchematic> schematic,
		TSubclassOf<UQPResearchTree> initiatingResearchTree);
	UFUNCTION(BlueprintCallable)
	void ClaimResearchResults(APlayerController* playerController, TSubclassOf<UQPSchematic> schematic);

	/** Whether there is room for it beside what is under way. */
	UFUNCTION(BlueprintPure)
	bool CanResearchBeInitiated(TSubclassOf<UQPSchematic> schematic) const;
	UFUNCTION(BlueprintPure)
	bool CanAffordResearch(UQPInventoryComponent* playerInventory, TSubclassOf<UQPSchematic> schematic) const;

	// How it stands.

	UFUNCTION(BlueprintPure)
	bool IsAnyResearchBeingConducted() const { return !mOngoingResearch.IsEmpty(); }
	UFUNCTION(BlueprintPure)
	EResearchState GetCurrentResearchState() const;
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPSchematic> GetResearchBeingConducted() const;
	UFUNCTION(BlueprintPure)
	bool IsResearchBeingConducted(TSubclassOf<UQPSchematic> schematic) const;
	/** Seconds; -1 for one that is not under way. */
	UFUNCTION(BlueprintPure)
	float GetOngoingResearchTimeLeft(TSubclassOf<UQPSchematic> schematic) const;
	UFUNCTION(BlueprintPure)
	bool IsResearchComplete(TSubclassOf<UQPSchematic> schematic) const { return FindCompleted(schematic) != nullptr; }
	UFUNCTION(BlueprintPure)
	bool ContainsAnyCompletedResearch() const { return !mCompletedResearch.IsEmpty(); }
	/** Adds to the array, as the next one. */
	UFUNCTION(BlueprintCallable)
	void GetAllCompletedResearch(TArray<TSubclassOf<UQPSchematic>>& out_schematics) const;
	UFUNCTION(BlueprintCallable)
	void GetPendingRewards(TSubclassOf<UQPSchematic> schematic, TArray<TSubclassOf<UQPSchematic>>& out_rewards) const;
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPResearchTree> GetInitiatingResearchTree(TSubclassOf<UQPSchematic> schematic) const;
	UFUNCTION(BlueprintPure)
	bool CanConductMultipleResearch() const { return mCanConductMultipleResearch; }
	/** Also for cheats: the research that is under way ends now. */
	void OnResearchTimerComplete(TSubclassOf<UQPSchematic> schematic);

	// Trees.

	/** Adds to the array. */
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
	/** The schematic to ignore counts as purchased. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContextObject"))
	static bool IsTreeFullyResearched(
		UObject* worldContextObject, TSubclassOf<UQPResearchTree> researchTree, TSubclassOf<UQPSchematic> schematicToIgnore);
	/** Server, as the next ones. */
	void UnlockResearchTree(TSubclassOf<UQPResearchTree> researchTree);
	void UnlockAllResearchTrees();
	/** Opens those that have got what they waited for. The manager looks once a second; others call this when they know of something. */
	void UpdateUnlockedResearchTrees();

	/** Somebody has built the place for it. */
	UFUNCTION(BlueprintPure)
	bool IsActivated() const { return mIsActivated; }
	void SetActivated(bool inActivate) { mIsActivated = inActivate; }
	/** Server: one begins to play, however it was built. Only the place for research matters, and not while it is a drawing. */
	void OnBuildingBuiltGlobal(const AQPBuildable* buildable);

	// Hard drives that wait for a choice.

	/** Those of this machine. Adds to the array. */
	UFUNCTION(BlueprintCallable)
	void GetUnclaimedHardDrives(TArray<UQPHardDrive*>& out_HardDrives);
	/** Adds to the array. */
	void GetPendingRewardsForHardDrive(int32 hardDriveID, TArray<TSubclassOf<UQPSchematic>>& out_rewards) const;
	bool HasRerollsLeftForHardDrive(int32 hardDriveID) const;
	/** Whether there are alternates that nobody has, and no drive offers. */
	bool CanRerollHardDrives() const { return mCanRerollHardDrives; }
	void ClaimHardDrive(APlayerController* playerController, const UQPHardDrive* hardDrive, TSubclassOf<UQPSchematic> schematic);
	void RerollHardDriveRewards(APlayerController* playerController, int32 hardDriveID);
	/** Draws so many; those to exclude come only where there are no others. False, and nothing is added, without a new one. */
	bool GetAvailableAlternateSchematics(TArray<TSubclassOf<UQPSchematic>> schematicsToExclude, int32 numSchematics,
		TArray<TSubclassOf<UQPSchematic>>& out_schematics) const;

	/** Server. */
	UPROPERTY(BlueprintAssignable)
	FResearchStartedDelegate ResearchStartedDelegate;
	/** On every machine, as the next ones. */
	UPROPERTY(BlueprintAssignable)
	FResearchCompletedDelegate ResearchCompletedDelegate;
	UPROPERTY(BlueprintAssignable)
	FResearchStateChangedDelegate ResearchStateChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FResearchResultsClaimedDelegate ResearchResultsClaimedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnUnclaimedHardDrivesUpdated OnUnclaimedHardDrivesUpdated;
	/** Server. */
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
	/** After loading: what content has dropped is no choice, and a drive without any is drawn anew. */
	void ReplaceLostRewards();
	/** The first that waits becomes one to choose from. */
	void ProcessCompletedHardDriveResearch(TSubclassOf<UQPSchematic> schematic);
	void Internal_ClaimHardDrive(
		APlayerController* playerController, int32 hardDriveID, TSubclassOf<UQPSchematic> chosenSchematic);
	UFUNCTION()
	void UpdateCanRerollHardDrive(TSubclassOf<UQPSchematic> dummySchematic);
	void SubmitResearchCompletedTelemetry(
		const TArray<TSubclassOf<UQPSchematic>>& schematics, TSubclassOf<UQPSchematic> chosenSchematic) const;

	/** Else one at a time, and only after the last one was claimed. Hard drives do not count. */
	UPROPERTY(EditDefaultsOnly)
	bool mCanConductMultipleResearch = false;
	/** Exactly this building begins it all. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildable> mMAMClass;

	/** Those of the content whose season it is. */
	UPROPERTY(Transient, Replicated)
	TArray<TSubclassOf<UQPResearchTree>> mAvailableResearchTrees;
	UPROPERTY(SaveGame, Replicated)
	TArray<TSubclassOf<UQPResearchTree>> mUnlockedResearchTrees;
	/** What waits to be claimed. */
	UPROPERTY(SaveGame, Replicated)
	TArray<FResearchData> mCompletedResearch;
	/** Each schematic once. */
	UPROPERTY(ReplicatedUsing = OnRep_OngoingResearch)
	TArray<FResearchTime> mOngoingResearch;
	UPROPERTY(SaveGame)
	TArray<FResearchTime> mSavedOngoingResearch;
	UPROPERTY(SaveGame, Replicated)
	bool mIsActivated = false;

	/** Clients get all of them once, and hear of each change after that. */
	UPROPERTY(SaveGame, Replicated)
	TArray<FHardDriveData> mUnclaimedHardDriveData;
	UPROPERTY(SaveGame)
	int32 mLastUsedHardDriveID = 0;
	UPROPERTY(Transient, Replicated)
	bool mCanRerollHardDrives = false;
};
