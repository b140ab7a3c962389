#pragma once

#include "Interface/QPInteractWidget.h"
#include "QPPhotoModeWidget.generated.h"

struct FInputActionValue;

/**
 * Screen of photo mode, with the keys that only work there.
 *
 * The keys that toggle photo mode and change the field of view are handled by the player controller. The widget's Blueprint takes the
 * picture.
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
	/** Opens or closes the sequencer, in which players plan the path of the camera. */
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void ToggleSequencer();
	/** Switches between the normal view and a camera with lens settings. */
	UFUNCTION(BlueprintCallable)
	void ToggleAdvancedPhotoMode();
	/** Switches between turning the view with the mouse and using a mouse cursor. */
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
