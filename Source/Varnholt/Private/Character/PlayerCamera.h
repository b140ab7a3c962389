#pragma once

#include "Character/QPCharacterPlayer.h"

/** The player's camera: mode, position and field of view. Implemented in QPCharacterCamera.cpp and QPCharacterTubeCamera.cpp. */
struct AQPCharacterPlayer::FCamera
{
	explicit FCamera(AQPCharacterPlayer& player) : mPlayer(player) {}

	/** Switches to the player's preferred mode, or for a player in a cut scene to the mode that the scene sets. */
	void Begin();
	/** Called when the local player has stopped controlling the character. */
	void Leave();
	void ListenToSettings(bool listen);

	void ApplyMode();
	void TellEquipment(void (AQPEquipment::*event)(ECameraMode));
	void SetFirstPersonMode();
	void SetThirdPersonMode();
	void ApproachFirstPerson();
	void ShowMeshes(bool isFirstPerson);
	void ShowHeadgear(bool visible);

	void Tick(float deltaSeconds);
	/** Moves the camera to a new height above the feet, in cm. */
	void MoveEyes(float height, float speed);
	void TickHeight(float deltaSeconds);

	// Tubes (QPCharacterTubeCamera.cpp)

	/** Updates the camera in a tube, and returns its offset from the body, in world space. */
	FVector TickInTube(float deltaSeconds);
	void LeanInTube(float deltaSeconds);
	void LeaveTube();
	void ShowRush(float strength) const;

	AQPCharacterPlayer& mPlayer;

	ECameraMode mMode = ECameraMode::ECM_None;
	ECameraMode mTargetMode = ECameraMode::ECM_None;
	ECameraMode mPreferredMode = ECameraMode::ECM_FirstPerson;
	/** Values that the third-person camera moves towards. */
	float mTargetDistance = 300.f;
	FVector mTargetOffset = FVector::ZeroVector;
	float mTargetFOV = 90.f;

	/** Height of the camera above the middle of the body, in cm. It is blended from start to target. */
	float mHeightStart = 64.f;
	float mHeightTarget = 64.f;
	float mHeightAlpha = 1.f;
	/** Eye height of a standing player above the feet, in cm. */
	static constexpr float StandingEyes = 160.f;
	float mEyeHeight = StandingEyes;
	float mEyesAboveStanding = 0.f;
	float mForwardOffset = 0.f;
	bool mWantsSprintBobbing = false;

	/** Distance by which the camera is raised while the player travels through a tube, in cm. */
	float mTubeLift = 0.f;
	/** Strength of the camera movement in tubes, from the user settings. 0 turns it off. */
	float mMoveFeedback = 1.f;

	/** Camera of the advanced photo mode (QPCharacterPhotoCamera.cpp). */
	TWeakObjectPtr<UQPCineCameraComponent> mLens;
};
