#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPUseableInterface.h"
#include "Environment/QPDropPodSettings.h"
#include "Environment/QPDropPodUnlockCost.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/Actor.h"
#include "Misc/Guid.h"
#include "Online/QPConditionalReplicationInterface.h"
#include "QPDropPod.generated.h"

class AQPBuildableWire;
class AQPCrashSiteDebris;
class AQPItemPickup_Spawnable;
class UQPCircuitConnectionComponent;
class UQPInteractWidget;
class UQPInventoryComponent;
class UQPMaterialEffect_Build;
class UQPPowerConnectionComponent;
class UQPPowerInfoComponent;

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnDropPodOpened);

/** A wire that is connected to a drop pod. The pod reconnects it after its level was unloaded and loaded. */
USTRUCT()
struct VARNHOLT_API FQPCachedConnectedWire
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TObjectPtr<AQPBuildableWire> mConnectedWire;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPCircuitConnectionComponent> mOtherConnection;
};

/**
 * A capsule that crashed into the world. A player who pays the price opens it for everybody. The reward can be taken only once.
 *
 * Maps place drop pods, often in streamed levels. Additional items are spawned around the pod when the first player comes near.
 */
UCLASS()
class VARNHOLT_API AQPDropPod : public AActor,
								public IQPUseableInterface,
								public IQPSaveInterface,
								public IQPSignificanceInterface,
								public IQPConditionalReplicationInterface
{
	GENERATED_BODY()
public:
	AQPDropPod();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(BlueprintPure)
	bool CanPlayerOpen(const AQPCharacterPlayer* player) const;
	/** Server only. Takes the price and puts the reward into the loot inventory. Returns false if the player cannot open the pod. */
	UFUNCTION(BlueprintCallable)
	bool OpenDropPod(AQPCharacterPlayer* player);
	/**
	 * Server only. Removes the pod with its contents. `byPlayer` gets the refund for its power lines. Items that do not fit are dropped.
	 */
	UFUNCTION(BlueprintCallable)
	void Dismantle(AQPCharacterPlayer* byPlayer = nullptr);

	// State of the pod

	UFUNCTION(BlueprintPure)
	bool HasBeenOpened() const { return mHasBeenOpened; }
	/** True if a player has taken something out of the pod. */
	UFUNCTION(BlueprintPure)
	bool HasBeenLooted() const { return mHasBeenLooted; }
	/** On clients, only valid for players who have the window of the pod open. */
	UFUNCTION(BlueprintPure)
	bool GetHasPower() const;
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetLootInventory() const { return mInventoryComponent; }
	UFUNCTION(BlueprintPure)
	UQPPowerInfoComponent* GetPowerInfo() const { return mPowerInfoComponent; }
	UFUNCTION(BlueprintPure)
	FQPDropPodUnlockCost GetUnlockCost() const { return mUnlockCost; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetUnlockRewardClass() const { return mUnlockRewardClass; }
	/** Null while the crash site is not loaded. */
	UFUNCTION(BlueprintPure)
	AQPCrashSiteDebris* GetCrashSiteDebrisActor() const;
	/** Identifies the pod in saves. A pod that is part of the map has the same ID in all saves. */
	FGuid GetDropPodGuid() const;

	// Interaction with players

	bool IsUseable_Implementation() const override { return !mIsDismantled; }
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
	void RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;
	void UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;
	/** Returns the number of living players who have the window of the pod open. */
	int32 GetNumInteractingPlayers() const;
	/** Adds nothing, because the pod itself has no conditional properties. Only its components have them. */
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override {}
	bool IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty* property) const override;

	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;
	void SetInitialState(bool isSignificant) override;
	float GetSignificanceRange() override { return mSignificanceRange; }

	bool ShouldSave_Implementation() const override { return true; }
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override { CacheAndDisconnectWires(); }
	void PostSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override { ReconnectCachedWires(); }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** Called on the server when a player opens the pod, and on clients when they receive that it is open. */
	UPROPERTY(BlueprintAssignable)
	FOnDropPodOpened mOnDropPodOpened;

private:
	UFUNCTION()
	void OnRep_HasBeenOpened() { mOnDropPodOpened.Broadcast(); }
	UFUNCTION()
	void OnRep_IsDismantled();
	UFUNCTION()
	void OnInventoryItemRemoved(
		TSubclassOf<UQPItemDescriptor> itemClass, int32 numRemoved, UQPInventoryComponent* targetInventory = nullptr);
	void SetLooted();
	/** Despite its name, only stores the wires of the pod for ReconnectCachedWires. The wires stay connected. */
	void CacheAndDisconnectWires();
	void ReconnectCachedWires();
	void SpawnDebrisAroundDropPod();

	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPPowerInfoComponent> mPowerInfoComponent;
	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPPowerConnectionComponent> mPowerConnectionComponent;
	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mInventoryComponent;

	UPROPERTY(EditAnywhere)
	float mSignificanceRange = 15000.f;
	UPROPERTY(EditAnywhere)
	TSoftObjectPtr<AQPCrashSiteDebris> mLinkedCrashSiteDebris;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText mDisplayName;
	UPROPERTY(EditAnywhere)
	TSubclassOf<UQPItemDescriptor> mUnlockRewardClass;
	/** Index in UQPDropPodSettings of the debris that is placed around the pod. */
	UPROPERTY(EditAnywhere)
	int32 mDebrisTier = 0;
	/** Number of items of each rarity, instead of a random number. */
	UPROPERTY(EditAnywhere)
	TMap<EQPDropPodDebrisRarity, int32> mDebrisRarityOverrides;
	UPROPERTY(EditAnywhere)
	FQPDropPodUnlockCost mUnlockCost;
	UPROPERTY(EditAnywhere)
	TSoftClassPtr<UQPMaterialEffect_Build> mDismantleBuildEffect;
	UPROPERTY(EditAnywhere)
	TSoftClassPtr<UQPInteractWidget> mInteractWidgetClass;
	/** If not set, the id is calculated from the name and level of the actor. */
	UPROPERTY(EditAnywhere)
	FGuid mDropPodGuid;

	UPROPERTY(EditAnywhere, SaveGame)
	bool mSpawnedDebris = false;
	UPROPERTY(ReplicatedUsing = OnRep_HasBeenOpened, SaveGame)
	bool mHasBeenOpened = false;
	UPROPERTY(Replicated, SaveGame)
	bool mHasBeenLooted = false;
	UPROPERTY(ReplicatedUsing = OnRep_IsDismantled, SaveGame)
	bool mIsDismantled = false;
	UPROPERTY(SaveGame)
	TArray<TObjectPtr<AQPItemPickup_Spawnable>> mSpawnedPickups;
	UPROPERTY(SaveGame)
	TArray<FQPCachedConnectedWire> mCachedConnectedWires;
	UPROPERTY(EditAnywhere)
	TArray<TObjectPtr<AQPCharacterPlayer>> mInteractingPlayers;
	UPROPERTY(Transient, Replicated)
	FQPConditionalPropertyReplicator mPropertyReplicator;
};
