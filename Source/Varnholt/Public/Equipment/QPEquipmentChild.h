#pragma once

#include "Character/QPCameraMode.h"
#include "GameFramework/Actor.h"
#include "QPEquipmentChild.generated.h"

class AQPCharacterPlayer;
class AQPEquipment;

/** A second piece of some equipment, at another place of the body: the holster of a weapon. Its equipment tells it what to do. */
UCLASS()
class VARNHOLT_API AQPEquipmentChild : public AActor
{
	GENERATED_BODY()
public:
	AQPEquipmentChild();

	virtual void Equip(AQPCharacterPlayer* character, AQPEquipment* parentEquipment);
	virtual void UnEquip();
	virtual void SetEquipmentVisibility(bool visible) { SetActorHiddenInGame(!visible); }
	/** The wearer shows another body now. */
	virtual void OnCameraModeChanged(ECameraMode newCameraMode);

private:
	void AttachToPlayer();

	/** Of the body that the wearer shows. */
	UPROPERTY(EditDefaultsOnly)
	FName mAttachSocket;
	UPROPERTY()
	TObjectPtr<AQPCharacterPlayer> mPlayerCharacter;
	UPROPERTY()
	TObjectPtr<AQPEquipment> mParentEquipment;
};
