#pragma once

#include "SignificanceManagerAccelerated.h"
#include "SignificanceRecorder.generated.h"

/** An object in the world that records changes of its significance. */
UCLASS()
class UNoticedObject : public UObject
{
	GENERATED_BODY()

public:
	FVector Location;
	float Range = 0.f;
	int32 NumTickLevels = 0;
	float TickExponent = 1.f;

	bool bIsSignificant = false;
	int32 TickLevel = INDEX_NONE;
	int32 NumGains = 0;
	int32 NumLosses = 0;
	int32 NumTickChanges = 0;
};

/** Stores the notifications in their objects, and calls OnGain for each gain. */
UCLASS()
class USignificanceRecorder : public USignificanceManagerAccelerated
{
	GENERATED_BODY()

public:
	float GetSignificanceRange(UObject* object) const override { return Get(object)->Range; }
	FVector GetObjectLocation(UObject* object) const override { return Get(object)->Location; }
	bool GetIsTickManaged(UObject* object) const override { return Get(object)->NumTickLevels > 0; }
	int32 GetNumTickLevels(UObject* object) const override { return Get(object)->NumTickLevels; }
	float GetTickExponent(UObject* object) const override { return Get(object)->TickExponent; }
	void SetIsSignificance(UObject* object, bool significant) override { Get(object)->bIsSignificant = significant; }
	void OnSignificanceGain(UObject* object, EPostSignificanceType type) override
	{
		Get(object)->bIsSignificant = true;
		++Get(object)->NumGains;
		if (OnGain)
		{
			OnGain(Get(object));
		}
	}
	void OnSignificanceLoss(UObject* object, EPostSignificanceType type) override
	{
		Get(object)->bIsSignificant = false;
		++Get(object)->NumLosses;
	}
	void OnSignificanceTickRateUpdate(UObject* object, int32 level, int32 numLevels) override
	{
		Get(object)->TickLevel = level;
		++Get(object)->NumTickChanges;
	}

	TFunction<void(UNoticedObject*)> OnGain;

private:
	static UNoticedObject* Get(UObject* object) { return static_cast<UNoticedObject*>(object); }
};
