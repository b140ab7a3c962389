#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "QPSignificanceInterface.generated.h"

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPSignificanceInterface : public UInterface
{
	GENERATED_BODY()
};

/** Implemented by objects whose effects and ticks only matter while a player is near. See UQPSignificanceManager. */
class VARNHOLT_API IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	// Events

	/** Called when no player of the session is near any more. */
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
	/** Same as GainedSignificance and LostSignificance, for callers that only have a pointer to the interface. */
	virtual void GainedSignificance_Native() { Execute_GainedSignificance(_getUObject()); }
	virtual void LostSignificance_Native() { Execute_LostSignificance(_getUObject()); }

	// Setup and properties

	/** Called before the object is registered with the significance manager. */
	virtual void SetupForSignificance() {}
	/** Distance within which a player counts as near. */
	virtual float GetSignificanceRange() { return 0.f; }
	/** True if the object ticks less often when the player is further away. */
	virtual bool DoesReduceTick() const { return false; }
	/** Number of distance levels with different tick rates. */
	virtual int32 NumTickLevels() const { return 0; }
	/** Exponent for the distances of the tick levels. With a higher value, objects tick in each frame up to a greater distance. */
	virtual float GetTickExponent() const { return 1.f; }
	virtual void UpdateMeshLodLevels(int32 newLodLevel) {}
	/** Called when the object is registered with the significance manager. */
	virtual void SetInitialState(bool isSignificant) {}
};
