#pragma once

#include "Equipment/QPEquipment.h"
#include "QPDowsingStick.generated.h"

class AQPWaterVolume;

/** Finds the nearest water. Checks some water volumes in each frame. A Blueprint uses the result to point the player there. */
UCLASS()
class VARNHOLT_API AQPDowsingStick : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPDowsingStick() { mEquipmentSlot = EEquipmentSlot::ES_ARMS; }
	void Tick(float dt) override;

	/** Zero until all water volumes have been checked once, and in worlds without water. */
	UFUNCTION(BlueprintPure)
	FVector GetWaterLocation() const { return mWaterLocation; }

private:
	void FinishPass();

	UPROPERTY(EditDefaultsOnly)
	int32 mNumVolumesPerTick = 20;
	UPROPERTY()
	TArray<TObjectPtr<AQPWaterVolume>> mWaterVolumes;
	FVector mWaterLocation = FVector::ZeroVector;

	// State of the current pass through all volumes

	int32 mNextVolumeIndex = 0;
	int32 mBestVolumeIndex = INDEX_NONE;
	double mBestVolumeDistance = 0;
};
