#pragma once

#include "Blueprint/UserWidget.h"
#include "Misc/FrameTime.h"
#include "QPSequencerWidget.generated.h"

class AQPPhotoModeManager;

/**
 * Edits the camera path: a cursor moves from frame to frame, and the player records the current view as a keyframe at the cursor.
 *
 * Handles key input as long as it is on the screen. A Blueprint shows the widget, and redraws it after each change.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPSequencerWidget : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;

	UFUNCTION(BlueprintPure)
	FFrameTime GetCurrentFrameTime() const { return mCurrentFrameTime; }
	UFUNCTION(BlueprintCallable)
	void SetCurrentFrameTime(FFrameTime newFrameTime) { mCurrentFrameTime = newFrameTime; }
	// Move the cursor by one frame, but not beyond the ends of the camera path.
	UFUNCTION(BlueprintCallable)
	void MoveCursorForward();
	UFUNCTION(BlueprintCallable)
	void MoveCursorBackward();

	UFUNCTION(BlueprintCallable)
	void AddCurrentPlayerLocation();
	UFUNCTION(BlueprintCallable)
	void AddCurrentPlayerRotation();
	UFUNCTION(BlueprintCallable)
	void AddCurrentPlayerFOV();
	UFUNCTION(BlueprintCallable)
	void AddCurrentPlayerLocRotFOV();
	/** Calls UQPPhotoModeWidget::ToggleMouseControl. */
	UFUNCTION(BlueprintCallable)
	void ToggleMouseControl();

	UFUNCTION(BlueprintImplementableEvent)
	void OnCursorMoved();
	UFUNCTION(BlueprintImplementableEvent)
	void OnSequencerUpdated();
	/**
	 * Deletes the keyframes that the player has selected. Implemented by the widget's Blueprint, because the selection is only stored
	 * there.
	 */
	UFUNCTION(BlueprintImplementableEvent)
	void DeleteSelectedNodes();

private:
	void DiscardInput() {}
	void AddKey(void (AQPPhotoModeManager::*add)(FFrameTime));

	FFrameTime mCurrentFrameTime;
};
