#pragma once

#include "Equipment/QPBoomBoxPlayer.h"
#include "Equipment/QPEquipment.h"
#include "Items/QPDynamicStruct.h"
#include "QPEquipmentBoomBox.generated.h"

/** The music box of somebody who carries it. The box itself and its music are an actor of their own, which can be put down. */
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

	/** Server: goes on with that one, in the place of its own. */
	UFUNCTION(BlueprintCallable)
	void SetBoomBoxPlayer(AQPBoomBoxPlayer* newPlayer);
	/** Forgets it, and leaves it where it is. */
	void ReleaseBoomBoxPlayer() { mBoomBoxPlayer = nullptr; }
	static void TransferMontagesToNewBoomBoxPlayer(const AQPBoomBoxPlayer* oldPlayer, const AQPBoomBoxPlayer* newPlayer);
	UFUNCTION(BlueprintPure)
	AQPBoomBoxPlayer* GetBoomBoxPlayer() const { return mBoomBoxPlayer; }

	// On the player's own machine.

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
	/** In the hands, or out of sight at its owner. */
	void PlacePlayer();
	UFUNCTION()
	void OnRep_BoomBoxPlayer(AQPBoomBoxPlayer* oldPlayer);

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_BoomBoxPlayer)
	TObjectPtr<AQPBoomBoxPlayer> mBoomBoxPlayer;
	/** For the box, as soon as there is one. */
	UPROPERTY(Transient)
	FQPDynamicStruct mCachedItemState;
};
