#pragma once

#include "Common/QPClearanceInterface.h"
#include "Common/QPSaveInterface.h"
#include "Common/QPUseableInterface.h"
#include "Engine/TimerHandle.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "GameplayTagContainer.h"
#include "Inventory/QPInventoryTypes.h"
#include "Online/QPStaticReplicatedActor.h"
#include "QPItemPickup.generated.h"

class AQPPlayerController;
class APlayerState;
class UAkAudioEvent;
class UAkComponent;
class UQPInventoryComponent;

UENUM(BlueprintType)
enum class EItemState : uint8
{
	/** The items were planted, and still have to grow. */
	ES_SEED,
	ES_NORMAL,
	ES_MAX
};

/**
 * Items in the world that a player picks up by using them.
 *
 * Some items grow back after a number of days. Only the server changes the items. The remaining items are replicated to clients.
 */
UCLASS()
class VARNHOLT_API AQPItemPickup : public AQPStaticReplicatedActor,
								   public IQPUseableInterface,
								   public IQPSaveInterface,
								   public IQPSignificanceInterface,
								   public IQPClearanceInterface
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	UFUNCTION(BlueprintPure)
	FInventoryStack GetPickupItems() const { return mPickupItems; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetPickupItemClass() const { return mPickupItems.Item.GetItemClass(); }
	UFUNCTION(BlueprintPure)
	int32 GetNumItems() const { return mPickupItems.NumItems; }
	UFUNCTION(BlueprintPure)
	EItemState GetItemState() const { return mItemState; }
	UFUNCTION(BlueprintPure)
	bool GetDestroyOnPickup() const { return mDestroyOnPickup; }
	UFUNCTION(BlueprintPure)
	int32 GetRespawnTimeInDays() const { return mRespawnTimeInDays; }
	UFUNCTION(BlueprintPure)
	int32 GetSavedNumItems() const { return mSavedNumItems; }
	UFUNCTION(BlueprintPure)
	bool IsPickedUp() const { return !mPickupItems.HasItems(); }
	UFUNCTION(BlueprintPure)
	bool IsEquipment() const;
	FGameplayTag GetPickupItemTag() const { return mPickupItemTag; }
	/** A pickup that is placed in the map has the same ID in every game. */
	FGuid GetItemPickupGuid() const;
	void SetLastPlayerToHoldThisItem(APlayerState* playerState) { mLastPlayerToHoldThisItem = playerState; }
	APlayerState* GetLastPlayerToHoldThisItem() const { return mLastPlayerToHoldThisItem; }
	/** Sets the items without any notification. Only valid before BeginPlay. */
	void SetPickupItems_Direct(const FInventoryStack& items) { mPickupItems = items; }
	/** Server only. Sets the current number of items, and also the number of items that grow back later. */
	UFUNCTION(BlueprintCallable)
	void SetNumItems(int32 numItems);

	/** Server: gives the player as many items as there is room for. On clients, only calls OnPickup. */
	virtual void PickUpByCharacter(AQPCharacterPlayer* byCharacter);
	/** Server: removes this number of items, or none if there are fewer. Returns the last player who held them, or null. */
	AQPPlayerController* EatenByCreature(int32 num);
	/** Progress of the player who is collecting the items by holding the use key, from 0 to 1. 0 if nobody is collecting them. */
	UFUNCTION(BlueprintPure)
	float GetNormalizedCollectionProgress() const;

	// Growth (QPItemPickupGrowth.cpp)

	/** Removes all items, and starts the time until they grow back. */
	UFUNCTION(BlueprintCallable)
	void ClearPickup();
	/** Like ClearPickup, but the items grow from a seed (EItemState::ES_SEED). */
	UFUNCTION(BlueprintCallable)
	void PlantPickup();
	/** Makes the next growth step if it is due. */
	void Grow();
	void RespawnItems();

	// Appearance, implemented by Blueprint classes

	UFUNCTION(BlueprintImplementableEvent)
	void OnPickup(AQPCharacterPlayer* byCharacter);
	UFUNCTION(BlueprintImplementableEvent)
	void UpdateVisuals();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCosmetic)
	void PlayPickupEffect();
	UFUNCTION(NetMulticast, Unreliable)
	void Multicast_PlayPickupEffect();

	void UpdateUseState_Implementation(AQPCharacterPlayer* byCharacter, const FVector& atLocation,
		UPrimitiveComponent* componentHit, FUseState& out_useState) override;
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void OnUseStop_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
	bool IsUseable_Implementation() const override { return !IsPickedUp(); }
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override;

	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;
	float GetSignificanceRange() override { return mSignificanceRange; }

	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void Serialize(FArchive& archive) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

protected:
	/** Returns true if the statistics count the items as found when a player picks them up. */
	virtual bool ShouldBeRegisteredForPickup() const { return true; }
	virtual void PlayPickupEffectImpl() { PlayPickupEffect(); }

	UFUNCTION()
	void OnRep_PickedUp() { UpdateVisuals(); }
	UFUNCTION()
	void OnRep_StateUpdated() { UpdateVisuals(); }

	UPROPERTY(EditAnywhere, SaveGame, ReplicatedUsing = OnRep_PickedUp)
	FInventoryStack mPickupItems;

private:
	/** Moves as many items as possible into the inventory. If `slot` is INDEX_NONE, all slots are used. */
	void GiveTo(UQPInventoryComponent& inventory, int32 slot = INDEX_NONE);
	void RemoveItems(int32 num);
	void SendPickupTelemetry(TSubclassOf<UQPItemDescriptor> itemClass, int32 num) const;
	void EndWhenEmpty();
	void OnCollectTimerComplete();
	void StopCollecting(AQPCharacterPlayer* byCharacter);
	void RegisterToRegrowSystem();
	/** Stores the current day. The growth time is counted from this day. */
	void RememberDay();
	void UpdateRadioactivity();

	UPROPERTY(EditAnywhere)
	float mSignificanceRange = 5000.f;
	UPROPERTY(EditAnywhere)
	bool bShouldAddToSignificanceManager = false;
	/** Seconds for which the player has to hold the use key. 0 means immediately. */
	UPROPERTY(EditAnywhere)
	float mTimeToPickUp = 0.f;
	UPROPERTY(Replicated)
	TObjectPtr<AQPCharacterPlayer> mCollector;
	FTimerHandle mCollectingTimerHandle;
	/** True to destroy the actor shortly after it was emptied. */
	UPROPERTY(EditAnywhere)
	bool mDestroyOnPickup = true;
	UPROPERTY()
	TObjectPtr<UAkComponent> mSoundComponent;
	/** Continuous sound while a player is near. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UAkAudioEvent> mAudioEvent;
	/** Tag of the gameplay event that is sent when a player picks up the items. */
	UPROPERTY(EditAnywhere)
	FGameplayTag mPickupItemTag;
	/** If invalid, the GUID is derived from the actor's name and level. */
	UPROPERTY(EditAnywhere)
	FGuid mItemPickupGuid;

	/** Days until the items grow back; -1 for never. */
	UPROPERTY(EditAnywhere)
	int32 mRespawnTimeInDays = -1;
	/** Day from which the current growth is counted; -1 if nothing grows. */
	UPROPERTY(SaveGame)
	int32 mUpdatedOnDayNr = -1;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_StateUpdated)
	EItemState mItemState = EItemState::ES_NORMAL;
	/** Days from the seed to the full-grown plant. */
	UPROPERTY(EditAnywhere)
	int32 mGrowTimeInDays = 3;
	UPROPERTY(SaveGame)
	int32 mSavedNumItems = -1;
	/** -1 for no limit. */
	UPROPERTY(EditAnywhere)
	int32 mMaxRespawns = -1;
	UPROPERTY(SaveGame)
	int32 mNumRespawns = 0;
	UPROPERTY(EditAnywhere)
	bool mSendTelemetryOnPickup = false;
	UPROPERTY(SaveGame)
	TObjectPtr<APlayerState> mLastPlayerToHoldThisItem;
};
