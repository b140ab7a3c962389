#pragma once

#include "Interface/QPInteractWidget.h"
#include "QPPhotoModeWidget.generated.h"

struct FInputActionValue;

/**
 * What players have on the screen while they take pictures, and the keys that only count then.
 *
 * The player controller hears those for photo mode itself and for the width of the view. Content takes the picture.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPPhotoModeWidget : public UQPInteractWidget
{
	GENERATED_BODY()
public:
	UQPPhotoModeWidget();
	void NativeConstruct() override;
	void NativeDestruct() override;

	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void TakePhoto();
	/** Opens or closes the list of places that a flight of the camera goes through. */
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void ToggleSequencer();
	/** Between the eyes and a camera with a lens. */
	UFUNCTION(BlueprintCallable)
	void ToggleAdvancedPhotoMode();
	/** The mouse either turns the view or points at what is on the screen. */
	UFUNCTION(BlueprintCallable)
	void ToggleMouseControl();
	UFUNCTION(BlueprintCallable)
	void TogglePhotoModeDebug();

protected:
	void Input_TakePhoto(const FInputActionValue& actionValue);
	void Input_ToggleSequencer(const FInputActionValue& actionValue);
	void Input_ToggleAdvancedPhotoMode(const FInputActionValue& actionValue);
	void Input_ToggleMouseControl(const FInputActionValue& actionValue);
	void Input_TogglePhotoModeDebug(const FInputActionValue& actionValue);
};
