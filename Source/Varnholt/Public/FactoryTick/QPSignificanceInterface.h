#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "QPSignificanceInterface.generated.h"

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPSignificanceInterface : public UInterface
{
	GENERATED_BODY()
};

/** Something whose effects and ticks only matter while a player is near: see UQPSignificanceManager. */
class VARNHOLT_API IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	// What it hears.

	/** No player is near as the server sees it. */
	UFUNCTION(BlueprintNativeEvent)
	void LostNetSignificance();
	virtual void LostNetSignificance_Implementation() {}
	UFUNCTION(BlueprintNativeEvent)
	void GainedNetSignificance();
	virtual void GainedNetSignificance_Implementation() {}
	UFUNCTION(BlueprintNativeEvent)
	void UpdateSignificanceTickRate(float NewTickRate, bool bTickEnabled);
	virtual void UpdateSignificanceTickRate_Implementation(float NewTickRate, bool bTickEnabled) {}
	UFUNCTION(BlueprintNativeEvent)
	void LostSignificance();
	virtual void LostSignificance_Implementation() {}
	UFUNCTION(BlueprintNativeEvent)
	void GainedSignificance();
	virtual void GainedSignificance_Implementation() {}
	/** For callers who hold the interface and not the object. */
	virtual void GainedSignificance_Native() { Execute_GainedSignificance(_getUObject()); }
	virtual void LostSignificance_Native() { Execute_LostSignificance(_getUObject()); }

	// What it is like.

	/** Before it is registered. */
	virtual void SetupForSignificance() {}
	/** How near somebody has to be. */
	virtual float GetSignificanceRange() { return 0.f; }
	/** Whether it ticks less often from afar, in how many levels, and how quickly they follow one another. */
	virtual bool DoesReduceTick() const { return false; }
	virtual int32 NumTickLevels() const { return 0; }
	virtual float GetTickExponent() const { return 1.f; }
	virtual void UpdateMeshLodLevels(int32 newLodLevel) {}
	/** At registration. */
	virtual void SetInitialState(bool isSignificant) {}
};
