#pragma once

#include "Framework/QPSubsystem.h"
#include "Interface/QPSequence.h"
#include "QPPhotoModeManager.generated.h"

class AQPCharacterPlayer;
class AQPPlayerController;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnSequencePlayUpdated, float, sequenceTimer);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnSequencePlayStarted);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnSequencePlayEnded);

/**
 * Lets the camera fly for those who take pictures: holds one sequence of places, which whoever edits it fills with what the player sees.
 *
 * Every machine has one, for its first player. Nothing of it is saved, and others see nothing of the flight.
 */
UCLASS()
class VARNHOLT_API AQPPhotoModeManager : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPPhotoModeManager();
	/** Null until it is there. */
	static AQPPhotoModeManager* Get(const UObject* worldContext);
	void Tick(float deltaSeconds) override;

	// The sequence.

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

	// Its keys. Each is there once for a time.

	void AddPlayerLocation(FFrameTime frameTime, const FVector& location)
	{
		mCurrentSequence.AddLocationKey(frameTime, location);
	}
	void AddPlayerRotation(FFrameTime frameTime, const FRotator& rotation)
	{
		mCurrentSequence.AddRotationKey(frameTime, rotation);
	}
	void AddPlayerFOV(FFrameTime frameTime, float degrees) { mCurrentSequence.AddFOVKey(frameTime, degrees); }
	/** As the player stands, looks and sees now. */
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

	// What the keys say for a time in seconds. Where there are none, the player stays as it is.

	/** Moves the player there, and answers where that is. */
	UFUNCTION(BlueprintCallable)
	void EvaluateFrame(float time, FVector& out_location, FRotator& out_rotation, float& out_FOV);
	/** Moves nobody. */
	UFUNCTION(BlueprintCallable)
	void EvaluateFrameDry(float time, FVector& out_location, FRotator& out_rotation, float& out_FOV) const;
	UFUNCTION(BlueprintPure)
	FVector GetLocationAtFrame(float time) const;
	UFUNCTION(BlueprintPure)
	FRotator GetRotationAtFrame(float time) const;
	UFUNCTION(BlueprintPure)
	float GetFOVAtFrame(float time) const;

	// The camera.

	void ToggleAdvancedPhotoMode();
	/** Shows how camera and sequence are set, for a frame or until it is called again. */
	void Debug_ShowInfo() const;
	void Debug_ToggleDebug() { mIsDebugging = !mIsDebugging; }

	/** In each frame of a flight, with its seconds. */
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
