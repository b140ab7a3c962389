#pragma once

#include "Blueprint/UserWidget.h"
#include "Misc/FrameTime.h"
#include "QPSequencerWidget.generated.h"

class AQPPhotoModeManager;

/**
 * Edits the flight of the camera with keys: a cursor goes from frame to frame, and what the player sees is written down there.
 *
 * It hears its keys as long as it is on the screen. Content shows it, and draws it anew after each change.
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
	/** By a frame, and no further than the sequence goes. */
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
	/** See UQPPhotoModeWidget, which is there meanwhile. */
	UFUNCTION(BlueprintCallable)
	void ToggleMouseControl();

	UFUNCTION(BlueprintImplementableEvent)
	void OnCursorMoved();
	UFUNCTION(BlueprintImplementableEvent)
	void OnSequencerUpdated();
	/** Content knows what is selected. */
	UFUNCTION(BlueprintImplementableEvent)
	void DeleteSelectedNodes();

private:
	void DiscardInput() {}
	void AddKey(void (AQPPhotoModeManager::*add)(FFrameTime));

	FFrameTime mCurrentFrameTime;
};
