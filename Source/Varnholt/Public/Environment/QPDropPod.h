#pragma once

#include "Character/QPUseableInterface.h"
#include "Environment/QPDropPodSettings.h"
#include "Environment/QPDropPodUnlockCost.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/Actor.h"
#include "Misc/Guid.h"
#include "Online/QPConditionalReplicationInterface.h"
#include "Saving/QPSaveInterface.h"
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

/** A wire of a drop pod, for the time in which one of the two is away. */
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
 * A capsule that fell from the sky. Who pays its price opens it, for everybody; then there is something to take out of it, once.
 *
 * Maps place it, often in levels that come and go, together with the crash site where its cargo lies. The cargo is scattered when the
 * first player comes near.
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

	// Opening it.

	UFUNCTION(BlueprintPure)
	bool CanPlayerOpen(const AQPCharacterPlayer* player) const;
	/** Server: takes the price and lays the reward into the loot inventory. False, and a warning, when it cannot. */
	UFUNCTION(BlueprintCallable)
	bool OpenDropPod(AQPCharacterPlayer* player);
	/**
	 * Server, for content: it goes for good, with whatever is still in it and its power line. What the line cost goes to the player, and
	 * lies there as far as nobody has room for it.
	 */
	UFUNCTION(BlueprintCallable)
	void Dismantle(AQPCharacterPlayer* byPlayer = nullptr);

	// How it stands.

	UFUNCTION(BlueprintPure)
	bool HasBeenOpened() const { return mHasBeenOpened; }
	/** Somebody has taken something out of it. */
	UFUNCTION(BlueprintPure)
	bool HasBeenLooted() const { return mHasBeenLooted; }
	/** For those who have it open. */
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
	/** Null while it is not loaded. */
	UFUNCTION(BlueprintPure)
	AQPCrashSiteDebris* GetCrashSiteDebrisActor() const;
	/** By which saves know whether it was looted. The same in each game that is played on its map. */
	FGuid GetDropPodGuid() const;

	// Players.

	bool IsUseable_Implementation() const override { return !mIsDismantled; }
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
	void RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;
	void UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;
	/** Those who have it open and live. */
	int32 GetNumInteractingPlayers() const;
	/** None of its own: what is inside it follows. */
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override {}
	bool IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty* property) const override;

	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;
	float GetSignificanceRange() override { return mSignificanceRange; }

	bool ShouldSave_Implementation() const override { return true; }
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override { CacheAndDisconnectWires(); }
	void PostSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override { ReconnectCachedWires(); }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** Every machine. */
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
	/** Remembers what hangs where; power goes on flowing as long as both ends are there. */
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
	/** Which of the packages in UQPDropPodSettings lies around it. */
	UPROPERTY(EditAnywhere)
	int32 mDebrisTier = 0;
	/** How many items of a rarity lie there, in place of a random number. */
	UPROPERTY(EditAnywhere)
	TMap<EQPDropPodDebrisRarity, int32> mDebrisRarityOverrides;
	UPROPERTY(EditAnywhere)
	FQPDropPodUnlockCost mUnlockCost;
	UPROPERTY(EditAnywhere)
	TSoftClassPtr<UQPMaterialEffect_Build> mDismantleBuildEffect;
	UPROPERTY(EditAnywhere)
	TSoftClassPtr<UQPInteractWidget> mInteractWidgetClass;
	/** Without one, it follows from its name and level. */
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
