#pragma once

#include "Buildables/QPClearanceInterface.h"
#include "Character/QPUseableInterface.h"
#include "Engine/TimerHandle.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "GameplayTagContainer.h"
#include "Inventory/QPInventoryTypes.h"
#include "Online/QPStaticReplicatedActor.h"
#include "Saving/QPSaveInterface.h"
#include "QPItemPickup.generated.h"

class AQPPlayerController;
class APlayerState;
class UAkAudioEvent;
class UAkComponent;
class UQPInventoryComponent;

UENUM(BlueprintType)
enum class EItemState : uint8
{
	/** Has nothing yet and waits to grow. */
	ES_SEED,
	ES_NORMAL,
	ES_MAX
};

/**
 * Items in the world that a player takes by using them.
 *
 * Some grow back so many days after they were taken. The server moves the items; clients see what is left.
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
	/** Nothing is left. */
	UFUNCTION(BlueprintPure)
	bool IsPickedUp() const { return !mPickupItems.HasItems(); }
	UFUNCTION(BlueprintPure)
	bool IsEquipment() const;
	FGameplayTag GetPickupItemTag() const { return mPickupItemTag; }
	/** The same in each game that is played on its map. */
	FGuid GetItemPickupGuid() const;
	void SetLastPlayerToHoldThisItem(APlayerState* playerState) { mLastPlayerToHoldThisItem = playerState; }
	APlayerState* GetLastPlayerToHoldThisItem() const { return mLastPlayerToHoldThisItem; }
	/** Before the actor begins to play: tells nobody. */
	void SetPickupItems_Direct(const FInventoryStack& items) { mPickupItems = items; }
	/** Server. Also how many there will be when they have grown back. */
	UFUNCTION(BlueprintCallable)
	void SetNumItems(int32 numItems);

	/** Server: gives the player what they have room for. Elsewhere only content hears of it. */
	virtual void PickUpByCharacter(AQPCharacterPlayer* byCharacter);
	/** Server. All or nothing; the player who left the items there, if there is one. */
	AQPPlayerController* EatenByCreature(int32 num);
	/** 0 while nobody collects it, up to 1. */
	UFUNCTION(BlueprintPure)
	float GetNormalizedCollectionProgress() const;

	// Growth (QPItemPickupGrowth.cpp).

	/** Nothing is left, and time begins to count until it grows back. */
	UFUNCTION(BlueprintCallable)
	void ClearPickup();
	/** The same, beginning with a seed. */
	UFUNCTION(BlueprintCallable)
	void PlantPickup();
	/** Looks whether the time has come for the next step. */
	void Grow();
	void RespawnItems();

	// The look of it is content's.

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
	/** Whether taking it counts as finding something. */
	virtual bool ShouldBeRegisteredForPickup() const { return true; }
	virtual void PlayPickupEffectImpl() { PlayPickupEffect(); }

	UFUNCTION()
	void OnRep_PickedUp() { UpdateVisuals(); }
	UFUNCTION()
	void OnRep_StateUpdated() { UpdateVisuals(); }

	UPROPERTY(EditAnywhere, SaveGame, ReplicatedUsing = OnRep_PickedUp)
	FInventoryStack mPickupItems;

private:
	/** Puts into the inventory what fits and keeps the rest. A slot of -1 means any. */
	void GiveTo(UQPInventoryComponent& inventory, int32 slot = INDEX_NONE);
	void RemoveItems(int32 num);
	void SendPickupTelemetry(TSubclassOf<UQPItemDescriptor> itemClass, int32 num) const;
	void EndWhenEmpty();
	void OnCollectTimerComplete();
	void StopCollecting(AQPCharacterPlayer* byCharacter);
	void RegisterToRegrowSystem();
	/** The day from which the time to grow counts. */
	void RememberDay();
	void UpdateRadioactivity();

	UPROPERTY(EditAnywhere)
	float mSignificanceRange = 5000.f;
	UPROPERTY(EditAnywhere)
	bool bShouldAddToSignificanceManager = false;
	/** Seconds for which the player has to go on; 0 = at once. */
	UPROPERTY(EditAnywhere)
	float mTimeToPickUp = 0.f;
	UPROPERTY(Replicated)
	TObjectPtr<AQPCharacterPlayer> mCollector;
	FTimerHandle mCollectingTimerHandle;
	/** Goes a moment after it was emptied. */
	UPROPERTY(EditAnywhere)
	bool mDestroyOnPickup = true;
	UPROPERTY()
	TObjectPtr<UAkComponent> mSoundComponent;
	/** Heard all the time. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UAkAudioEvent> mAudioEvent;
	/** Of the gameplay event that tells of the pickup. */
	UPROPERTY(EditAnywhere)
	FGameplayTag mPickupItemTag;
	/** Without one, it follows from its name and level. */
	UPROPERTY(EditAnywhere)
	FGuid mItemPickupGuid;

	/** Days until the items are back; -1 = never. */
	UPROPERTY(EditAnywhere)
	int32 mRespawnTimeInDays = -1;
	/** -1 while nothing is going to change. */
	UPROPERTY(SaveGame)
	int32 mUpdatedOnDayNr = -1;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_StateUpdated)
	EItemState mItemState = EItemState::ES_NORMAL;
	/** Days from the seed to the grown plant. */
	UPROPERTY(EditAnywhere)
	int32 mGrowTimeInDays = 3;
	UPROPERTY(SaveGame)
	int32 mSavedNumItems = -1;
	/** -1 = without end. */
	UPROPERTY(EditAnywhere)
	int32 mMaxRespawns = -1;
	UPROPERTY(SaveGame)
	int32 mNumRespawns = 0;
	UPROPERTY(EditAnywhere)
	bool mSendTelemetryOnPickup = false;
	UPROPERTY(SaveGame)
	TObjectPtr<APlayerState> mLastPlayerToHoldThisItem;
};
