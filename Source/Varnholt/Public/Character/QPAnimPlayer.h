#pragma once

#include "Character/QPCharacterAnimInstance.h"
#include "Equipment/QPEquipmentTypes.h"
#include "QPAnimPlayer.generated.h"

class AQPCharacterPlayer;

/** For both bodies of a player: the one that others see, and the arms that the player sees. */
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
	/** Whoever is carried by a belt stands still for themselves, and moves for others. */
	FVector GetCharacterVelocity() const override;

	UPROPERTY(EditDefaultsOnly)
	bool mIsFirstPerson = false;
	UPROPERTY(BlueprintReadOnly)
	EArmEquipment mArmSlotType = EArmEquipment::AE_None;
	UPROPERTY(BlueprintReadOnly)
	EBackEquipment mBacklotType = EBackEquipment::BE_None;
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<AQPCharacterPlayer> mCharacter;
	/** Nobody plays this body. Never for the arms. */
	UPROPERTY(BlueprintReadOnly)
	bool mIsIdling = false;

private:
	void CacheArmSlotData();
	void CacheBackSlotData();
};
