#pragma once

#include "SignificanceManagerAccelerated.h"
#include "QPSignificanceManager.generated.h"

/** Tells the objects of a world when players come near and when they leave: whoever has IQPSignificanceInterface. */
UCLASS(Config = Engine, DefaultConfig)
class VARNHOLT_API UQPSignificanceManager : public USignificanceManagerAccelerated
{
	GENERATED_BODY()
public:
	/** Off: nothing is ranked. */
	UPROPERTY(EditDefaultsOnly)
	bool mIsEnabled = true;

	void Update(TArrayView<const FTransform> viewpoints) override;
	float GetSignificanceRange(UObject* object) const override;
	FVector GetObjectLocation(UObject* object) const override;
	bool GetIsTickManaged(UObject* object) const override;
	int32 GetNumTickLevels(UObject* object) const override;
	float GetTickExponent(UObject* object) const override;
	void SetIsSignificance(UObject* object, bool significant) override;
	void OnSignificanceLoss(UObject* object, EPostSignificanceType type) override;
	void OnSignificanceGain(UObject* object, EPostSignificanceType type) override;
	void OnSignificanceTickRateUpdate(UObject* object, int32 level, int32 numLevels) override;
};
