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
	/** Returns the velocity. For the local player, leaves out the part that comes from a conveyor belt. */
	FVector GetCharacterVelocity() const override;

	UPROPERTY(EditDefaultsOnly)
	bool mIsFirstPerson = false;
	UPROPERTY(BlueprintReadOnly)
	EArmEquipment mArmSlotType = EArmEquipment::AE_None;
	UPROPERTY(BlueprintReadOnly)
	EBackEquipment mBacklotType = EBackEquipment::BE_None;
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<AQPCharacterPlayer> mCharacter;
	/** True while no player controls this character. Always false in the seat of a vehicle, and for the first-person arms. */
	UPROPERTY(BlueprintReadOnly)
	bool mIsIdling = false;

private:
	void CacheArmSlotData();
	void CacheBackSlotData();
};
