#pragma once

#include "SignificanceManagerAccelerated.h"
#include "BenchedManager.generated.h"

UCLASS()
class UBenchedMachine : public UObject
{
	GENERATED_BODY()

public:
	FVector Location;
	int32 TickLevel = 0;
};

UCLASS()
class UBenchedManager : public USignificanceManagerAccelerated
{
	GENERATED_BODY()

public:
	float GetSignificanceRange(UObject* object) const override { return 18000.f; }
	FVector GetObjectLocation(UObject* object) const override { return static_cast<UBenchedMachine*>(object)->Location; }
	bool GetIsTickManaged(UObject* object) const override { return true; }
	int32 GetNumTickLevels(UObject* object) const override { return 5; }
	float GetTickExponent(UObject* object) const override { return 5.f; }
	void OnSignificanceTickRateUpdate(UObject* object, int32 level, int32 numLevels) override
	{
		static_cast<UBenchedMachine*>(object)->TickLevel = level;
	}
};
