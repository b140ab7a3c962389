#pragma once

#include "Common/QPSubsystem.h"
#include "Interface/QPSequence.h"
#include "QPPhotoModeManager.generated.h"

class AQPCharacterPlayer;
class AQPPlayerController;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnSequencePlayUpdated, float, sequenceTimer);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnSequencePlayStarted);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnSequencePlayEnded);

/**
 * Moves the camera along a path in photo mode. The path consists of keyframes from the player's view.
 *
 * The path is not saved, and other players do not see the camera movement.
 */
UCLASS()
class VARNHOLT_API AQPPhotoModeManager : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPPhotoModeManager();
	/** Null until the manager exists. */
	static AQPPhotoModeManager* Get(const UObject* worldContext);
	void Tick(float deltaSeconds) override;

	// Camera path

	UFUNCTION(BlueprintPure)
	FQPSequence GetCurrentSequence() const { return mCurrentSequence; }
	UFUNCTION(BlueprintPure)
	FFrameTime GetCurrentSequenceStart() const { return mCurrentSequence.SequenceStart; }
	UFUNCTION(BlueprintPure)
	FFrameTime GetCurrentSequenceEnd() const { return mCurrentSequence.SequenceEnd; }
	UFUNCTION(BlueprintCallable)
	void SetCurrentSequenceStart(FFrameTime newStart) { mCurrentSequence.SequenceStart = newStart; }
	UFUNCTION(BlueprintCallable)
	void SetCurrentSequenceEnd(FFrameTime newEnd) { mCurrentSequence.SequenceEnd = newEnd; }
	UFUNCTION(BlueprintCallable)
	void ClearSequence();
	UFUNCTION(BlueprintCallable)
	void PlaySequence();

	// Keyframes of the camera path. A new keyframe replaces an existing one that has the same time.

	void AddPlayerLocation(FFrameTime frameTime, const FVector& location)
	{
		mCurrentSequence.AddLocationKey(frameTime, location);
	}
	void AddPlayerRotation(FFrameTime frameTime, const FRotator& rotation)
	{
		mCurrentSequence.AddRotationKey(frameTime, rotation);
	}
	void AddPlayerFOV(FFrameTime frameTime, float degrees) { mCurrentSequence.AddFOVKey(frameTime, degrees); }
	/** Add a keyframe with the player's current location, rotation or field of view. */
	UFUNCTION(BlueprintCallable)
	void AddCurrentPlayerLocation(FFrameTime frameTime);
	UFUNCTION(BlueprintCallable)
	void AddCurrentPlayerRotation(FFrameTime frameTime);
	UFUNCTION(BlueprintCallable)
	void AddCurrentPlayerFOV(FFrameTime frameTime);
	UFUNCTION(BlueprintCallable)
	void AddCurrentPlayerLocAndRot(FFrameTime frameTime);
	UFUNCTION(BlueprintCallable)
	void AddCurrentPlayerAllValues(FFrameTime frameTime);
	UFUNCTION(BlueprintCallable)
	void RemovePlayerLocation(FFrameTime frameTime);
	UFUNCTION(BlueprintCallable)
	void RemovePlayerRotation(FFrameTime frameTime);
	UFUNCTION(BlueprintCallable)
	void RemovePlayerFOV(FFrameTime frameTime);

	// Values on the camera path. `time` is in seconds. Values without keyframes come from the player's current view.

	/** Moves the player to the location on the camera path, and returns the values. */
	UFUNCTION(BlueprintCallable)
	void EvaluateFrame(float time, FVector& out_location, FRotator& out_rotation, float& out_FOV);
	/** Returns the values without moving the player. */
	UFUNCTION(BlueprintCallable)
	void EvaluateFrameDry(float time, FVector& out_location, FRotator& out_rotation, float& out_FOV) const;
	UFUNCTION(BlueprintPure)
	FVector GetLocationAtFrame(float time) const;
	UFUNCTION(BlueprintPure)
	FRotator GetRotationAtFrame(float time) const;
	UFUNCTION(BlueprintPure)
	float GetFOVAtFrame(float time) const;

	// Camera

	void ToggleAdvancedPhotoMode();
	/** Shows the settings of the camera and of the camera path on the screen for one frame. */
	void Debug_ShowInfo() const;
	void Debug_ToggleDebug() { mIsDebugging = !mIsDebugging; }

	/** Called in each frame of the playback, with the elapsed time in seconds. */
	UPROPERTY(BlueprintAssignable)
	FOnSequencePlayUpdated mOnSequencePlayUpdated;
	UPROPERTY(BlueprintAssignable)
	FOnSequencePlayStarted mOnSequencePlayStarted;
	UPROPERTY(BlueprintAssignable)
	FOnSequencePlayEnded mOnSequencePlayEnded;

private:
	AQPPlayerController* GetPlayerController() const;
	AQPCharacterPlayer* GetPlayer() const;
	void OnFlightEnded();

	UPROPERTY()
	FQPSequence mCurrentSequence;
	bool mIsDebugging = false;
};
