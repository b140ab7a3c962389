#pragma once

#include "Character/QPCharacterAnimInstance.h"
#include "Equipment/QPEquipmentTypes.h"
#include "QPAnimPlayer.generated.h"

class AQPCharacterPlayer;

/** Animation of a player, for both the third-person body and the first-person arms. */
UCLASS()
class VARNHOLT_API UQPAnimPlayer : public UQPCharacterAnimInstance
{
	GENERATED_BODY()
public:
	void NativeUpdateAnimation(float deltaSeconds) override;
	void NativeUninitializeAnimation() override;

	UFUNCTION(BlueprintImplementableEvent)
	void BlueprintUninitializeAnimation();

protected:
	/**
	 * For the local player, returns the velocity without the part that comes from a conveyor belt. For all other players, returns the full
	 * velocity.
	 */
	FVector GetCharacterVelocity() const override;

	UPROPERTY(EditDefaultsOnly)
	bool mIsFirstPerson = false;
	UPROPERTY(BlueprintReadOnly)
	EArmEquipment mArmSlotType = EArmEquipment::AE_None;
	UPROPERTY(BlueprintReadOnly)
	EBackEquipment mBacklotType = EBackEquipment::BE_None;
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<AQPCharacterPlayer> mCharacter;
	/**
	 * True while no player controls this character, for example because the player has left the game. Always false for the first-person
	 * arms.
	 */
	UPROPERTY(BlueprintReadOnly)
	bool mIsIdling = false;

private:
	void CacheArmSlotData();
	void CacheBackSlotData();
};
