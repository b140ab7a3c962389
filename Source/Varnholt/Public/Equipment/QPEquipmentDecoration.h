#pragma once

#include "Equipment/QPEquipment.h"
#include "QPEquipmentDecoration.generated.h"

/** Equipment that holds a decoration until the player places it. */
UCLASS()
class VARNHOLT_API AQPEquipmentDecoration : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPEquipmentDecoration();

	/** Called on the server when the player uses the item. The Blueprint places the decoration and removes the item. */
	UFUNCTION(BlueprintImplementableEvent)
	void SpawnDecoration();
	float GetPlaceDistanceMax() const { return mPlaceDistanceMax; }

protected:
	void HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent) override;

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mPlaceDistanceMax = 1000.f;
};
