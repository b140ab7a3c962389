#pragma once

#include "Equipment/QPEquipment.h"
#include "QPEquipmentDecoration.generated.h"

/** Holds a decoration until its player puts it somewhere. */
UCLASS()
class VARNHOLT_API AQPEquipmentDecoration : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPEquipmentDecoration();

	/** Server: content puts it where the player looks, and takes the item. */
	UFUNCTION(BlueprintImplementableEvent)
	void SpawnDecoration();
	float GetPlaceDistanceMax() const { return mPlaceDistanceMax; }

protected:
	void HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent) override;

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPlaceDistanceMax = 1000.f;
};
