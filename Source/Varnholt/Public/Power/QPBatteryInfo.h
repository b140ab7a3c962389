#pragma once

#include "UObject/Object.h"
#include "QPBatteryInfo.generated.h"

/**
 * Charge of a battery.
 *
 * The circuit group charges and drains the battery. The building decides whether the group may use the battery.
 *
 * The charge has double precision. In a float, the small change within one frame would be lost when the battery is almost full.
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
	float GetPowerInputCapacity() const { return mPowerInputCapacity; }
	float GetPowerStore() const { return float(mPowerStore); }
	void SetPowerStore(float powerStore) { mPowerStore = powerStore; }
	/** Power that flows into the battery; negative while it is drained. */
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
