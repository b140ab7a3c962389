#pragma once

#include "GameFramework/Actor.h"
#include "Player/QPCameraMode.h"
#include "QPEquipmentChild.generated.h"

class AQPCharacterPlayer;
class AQPEquipment;

/** Second part of some equipment, attached to another part of the wearer's body, for example a holster. Controlled by the equipment. */
UCLASS()
class VARNHOLT_API AQPEquipmentChild : public AActor
{
	GENERATED_BODY()
public:
	AQPEquipmentChild();

	virtual void Equip(AQPCharacterPlayer* character, AQPEquipment* parentEquipment);
	virtual void UnEquip();
	virtual void SetEquipmentVisibility(bool visible) { SetActorHiddenInGame(!visible); }
	/** Called when the wearer changes between the first-person and the third-person mesh. */
	virtual void OnCameraModeChanged(ECameraMode newCameraMode);

private:
	void AttachToPlayer();

	/** Socket to which this part is attached, on the first-person or third-person mesh of the wearer. */
	UPROPERTY(EditDefaultsOnly)
	FName mAttachSocket;
	UPROPERTY()
	TObjectPtr<AQPCharacterPlayer> mPlayerCharacter;
	UPROPERTY()
	TObjectPtr<AQPEquipment> mParentEquipment;
};
