#pragma once

#include "Equipment/QPEquipment.h"
#include "QPDowsingStick.generated.h"

class AQPWaterVolume;

/** Knows where the nearest water is. It looks at a few waters in each frame, for content to point the player there. */
UCLASS()
class VARNHOLT_API AQPDowsingStick : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPDowsingStick() { mEquipmentSlot = EEquipmentSlot::ES_ARMS; }
	void Tick(float dt) override;

	/** Zero until all waters were looked at once, and in worlds without any. */
	UFUNCTION(BlueprintPure)
	FVector GetWaterLocation() const { return mWaterLocation; }

private:
	void FinishPass();

	UPROPERTY(EditDefaultsOnly)
	int32 mNumVolumesPerTick = 20;
	UPROPERTY()
	TArray<TObjectPtr<AQPWaterVolume>> mWaterVolumes;
	FVector mWaterLocation = FVector::ZeroVector;

	// The pass under way.

	int32 mNextVolumeIndex = 0;
	int32 mBestVolumeIndex = INDEX_NONE;
	double mBestVolumeDistance = 0;
};
