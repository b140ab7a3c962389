#pragma once

#include "CineCameraComponent.h"
#include "Engine/EngineTypes.h"
#include "QPCineCameraComponent.generated.h"

/** The camera of players who take pictures: it has a lens, which they set by hand or let follow something. */
UCLASS()
class VARNHOLT_API UQPCineCameraComponent : public UCineCameraComponent
{
	GENERATED_BODY()
public:
	/** The f-number. */
	UFUNCTION(BlueprintCallable)
	void Photo_SetAperture(float aperture) { CurrentAperture = aperture; }
	/** Sharp at that distance, and no longer where something is. */
	UFUNCTION(BlueprintCallable)
	void Photo_SetManualFocusDistance(float distance);
	/** Sharp where that is which the player looks at, wherever it goes. */
	UFUNCTION(BlueprintCallable)
	void Photo_FocusTrackLookedAtObject();
	UFUNCTION(BlueprintCallable)
	void Photo_ResetToDefault();

	/** Goes in ten seconds, unless somebody takes pictures again before. */
	void StartDelayedDestruction();
	void StopDelayedDestruction();

	/** Appends how it is set and where it looks. */
	void GetDebugStrings(TArray<FString>& out_debugStrings) const;

private:
	FTimerHandle mDestructionTimerHandle;
};
