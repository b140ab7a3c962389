#pragma once

#include "CineCameraComponent.h"
#include "Engine/EngineTypes.h"
#include "QPCineCameraComponent.generated.h"

/** Camera of photo mode. The player sets the focus distance by hand, or lets the focus follow an object. */
UCLASS()
class VARNHOLT_API UQPCineCameraComponent : public UCineCameraComponent
{
	GENERATED_BODY()
public:
	/** Sets the aperture as an f-number. */
	UFUNCTION(BlueprintCallable)
	void Photo_SetAperture(float aperture) { CurrentAperture = aperture; }
	/** Sets a fixed focus distance, in cm. The focus stops following an object. */
	UFUNCTION(BlueprintCallable)
	void Photo_SetManualFocusDistance(float distance);
	/** Keeps the object that the player looks at in focus, wherever it moves. */
	UFUNCTION(BlueprintCallable)
	void Photo_FocusTrackLookedAtObject();
	UFUNCTION(BlueprintCallable)
	void Photo_ResetToDefault();

	/** Destroys the camera after ten seconds, unless StopDelayedDestruction is called before. */
	void StartDelayedDestruction();
	void StopDelayedDestruction();

	/** Appends the focus settings, location and rotation. */
	void GetDebugStrings(TArray<FString>& out_debugStrings) const;

private:
	FTimerHandle mDestructionTimerHandle;
};
