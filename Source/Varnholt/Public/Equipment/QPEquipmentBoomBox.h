#pragma once

#include "Equipment/QPBoomBoxPlayer.h"
#include "Equipment/QPEquipment.h"
#include "Items/QPDynamicStruct.h"
#include "QPEquipmentBoomBox.generated.h"

/** Equipment for a boom box that a player carries. The box itself and its music are an actor of their own, which can be put down. */
UCLASS()
class VARNHOLT_API AQPEquipmentBoomBox : public AQPEquipment
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void WasSlottedIn_Implementation(AQPCharacterPlayer* character) override;
	void WasRemovedFromSlot_Implementation() override;
	FQPDynamicStruct SaveToItemState_Implementation() const override;
	void LoadFromItemState_Implementation(const FQPDynamicStruct& itemState) override;

	/** Server: sets the boom box actor that the player carries, and destroys the previous one. */
	UFUNCTION(BlueprintCallable)
	void SetBoomBoxPlayer(AQPBoomBoxPlayer* newPlayer);
	/** Called when the boom box is put down. Clears the reference to the boom box actor without destroying the actor. */
	void ReleaseBoomBoxPlayer() { mBoomBoxPlayer = nullptr; }
	static void TransferMontagesToNewBoomBoxPlayer(const AQPBoomBoxPlayer* oldPlayer, const AQPBoomBoxPlayer* newPlayer);
	UFUNCTION(BlueprintPure)
	AQPBoomBoxPlayer* GetBoomBoxPlayer() const { return mBoomBoxPlayer; }

	// Called on the computer of the player who carries the boom box

	UFUNCTION(BlueprintImplementableEvent)
	void OnBeginTurbobassSequence();
	UFUNCTION(BlueprintImplementableEvent)
	void OnMenuOpen();

protected:
	void AddEquipmentActionBindings() override;
	void WasEquipped_Implementation() override;
	void WasUnEquipped_Implementation() override;

private:
	void Input_PlayPause(const FInputActionValue& actionValue);
	void Input_Turbobass(const FInputActionValue& actionValue);
	void Input_ToggleMenu(const FInputActionValue& actionValue);
	void Input_PutDown(const FInputActionValue& actionValue);
	/** Attaches the boom box actor to this equipment. If not equipped, hides the actor and attaches it to the owner. */
	void PlacePlayer();
	void PlayTakeOutEffects();
	UFUNCTION()
	void OnRep_BoomBoxPlayer(AQPBoomBoxPlayer* oldPlayer);

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_BoomBoxPlayer)
	TObjectPtr<AQPBoomBoxPlayer> mBoomBoxPlayer;
	/** State from the inventory item. Applied to the boom box actor as soon as that is created. */
	UPROPERTY(Transient)
	FQPDynamicStruct mCachedItemState;
};
