#pragma once

#include "Equipment/QPEquipment.h"
#include "QPDowsingStick.generated.h"

class AQPWaterVolume;

/** Finds the nearest water. Checks some water volumes in each frame. A Blueprint shows the player the direction to the water. */
UCLASS()
class VARNHOLT_API AQPDowsingStick : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPDowsingStick() { mEquipmentSlot = EEquipmentSlot::ES_ARMS; }
	void Tick(float dt) override;

	/** Returns the location of the nearest water. Zero until all water volumes have been checked once, and in worlds without water. */
	UFUNCTION(BlueprintPure)
	FVector GetWaterLocation() const { return mWaterLocation; }

private:
	void FinishPass();

	UPROPERTY(EditDefaultsOnly)
	int32 mNumVolumesPerTick = 20;
	UPROPERTY()
	TArray<TObjectPtr<AQPWaterVolume>> mWaterVolumes;
	FVector mWaterLocation = FVector::ZeroVector;

	// Progress of the current search, which checks all water volumes over several frames

	int32 mNextVolumeIndex = 0;
	int32 mBestVolumeIndex = INDEX_NONE;
	double mBestVolumeDistance = 0;
};
