#pragma once

#include "UObject/Object.h"
#include "QPBatteryInfo.generated.h"

/**
 * What a battery holds, in power times hours. The group of its circuit fills and drains it; the building decides whether it takes part.
 *
 * In double precision: what a full battery loses in one frame would vanish in a float.
 */
UCLASS()
class VARNHOLT_API UQPBatteryInfo : public UObject
{
	GENERATED_BODY()
public:
	bool IsActive() const { return mIsActive; }
	void SetActive(bool isActive)
	{
		mIsActive = isActive;
		mPowerInput = 0;
	}
	float GetPowerStoreCapacity() const { return mPowerStoreCapacity; }
	/** The most power that it takes in. */
	float GetPowerInputCapacity() const { return mPowerInputCapacity; }
	float GetPowerStore() const { return float(mPowerStore); }
	void SetPowerStore(float powerStore) { mPowerStore = powerStore; }
	/** What flows in; negative while it gives. */
	float GetPowerInput() const { return mPowerInput; }

private:
	friend class UQPPowerInfoComponent;
	friend class UQPPowerCircuitGroup;

	double mPowerStore = 0;
	float mPowerStoreCapacity = 0;
	float mPowerInputCapacity = 0;
	float mPowerInput = 0;
	bool mIsActive = false;
};
