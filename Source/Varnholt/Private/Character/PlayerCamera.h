#pragma once

#include "Character/QPCharacterPlayer.h"

/** Where the eyes of a player are and how the view goes there: the private half of QPCharacterCamera.cpp and its kin. */
struct AQPCharacterPlayer::FCamera
{
	explicit FCamera(AQPCharacterPlayer& player) : mPlayer(player) {}

	/** In the mode that the player last chose. */
	void Begin();
	/** Nobody at this machine has the body any more. */
	void Leave();
	void ListenToSettings(bool listen);

	void ApplyMode();
	/** It hears of a change before the meshes do, and again when they have changed. */
	void TellEquipment(void (AQPEquipment::*event)(ECameraMode));
	void SetFirstPersonMode();
	void SetThirdPersonMode();
	void ApproachFirstPerson();
	void ShowMeshes(bool isFirstPerson);
	void ShowHeadgear(bool visible);

	void Tick(float deltaSeconds);
	/** From where the camera is, to that height above the feet. */
	void MoveEyes(float height, float speed);
	void TickHeight(float deltaSeconds);

	// In tubes (QPCharacterTubeCamera.cpp).

	/** Answers how far the camera moves away from the body, in the world. */
	FVector TickInTube(float deltaSeconds);
	void LeanInTube(float deltaSeconds);
	void LeaveTube();
	void ShowRush(float strength) const;

	AQPCharacterPlayer& mPlayer;

	ECameraMode mMode = ECameraMode::ECM_None;
	ECameraMode mTargetMode = ECameraMode::ECM_None;
	ECameraMode mPreferredMode = ECameraMode::ECM_FirstPerson;
	/** Of the camera behind the head: where it goes to. */
	float mTargetDistance = 300.f;
	FVector mTargetOffset = FVector::ZeroVector;
	float mTargetFOV = 90.f;

	/** The camera's height above the middle of the body goes from start to target. */
	float mHeightStart = 64.f;
	float mHeightTarget = 64.f;
	float mHeightAlpha = 1.f;
	/** Above the feet. */
	static constexpr float StandingEyes = 160.f;
	float mEyeHeight = StandingEyes;
	float mEyesAboveStanding = 0.f;
	float mForwardOffset = 0.f;
	bool mWantsSprintBobbing = false;

	/** Above a traveller in a tube. */
	float mTubeLift = 0.f;
	/** How much the camera leans there, by the player's settings. */
	float mMoveFeedback = 1.f;

	/** The one with a lens (QPCharacterPhotoCamera.cpp). */
	TWeakObjectPtr<UQPCineCameraComponent> mLens;
};
