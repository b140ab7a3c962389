#pragma once

#include "Character/QPCharacterPlayer.h"

/** Enables and disables the player's input contexts, and holds the state of pressed keys (QPCharacterInput.cpp). */
struct AQPCharacterPlayer::FKeys
{
	explicit FKeys(AQPCharacterPlayer& player) : mPlayer(player) {}

	void Update(bool isLocallyPossessed);
	/** Enables the contexts for actions and for changing equipment, unless an open window or photo mode forbids them. */
	void UpdateForbidden();
	void CloseEmoteWheel();
	void CycleEquipment(bool up);
	/** Returns true while the server is putting the build gun away. FollowWishForGun calls `wish` afterward. */
	bool WaitForGun(TFunction<void()> wish);
	/** Called when the active equipment changes. Calls WaitForGun's stored function once the build gun has been put away. */
	void FollowWishForGun();

	AQPCharacterPlayer& mPlayer;
	EActionsToBind mBound = EActionsToBind::None;
	TWeakObjectPtr<UUserWidget> mMenu;
	/** Number of frames for which the key that closed a menu cannot open another one. */
	int32 mFramesAfterMenu = 0;
	FVector2D mRadialMenuDirection = FVector2D::ZeroVector;
	/** World time of the last press of the jump key, in seconds. Negative if there was none. */
	double mLastJumpPress = -1.;
	/** World time of the last jump, in seconds. Negative if there was none. */
	double mLastJump = -1.;
	/** World time at which the server was asked to put the build gun away. Negative if no answer is pending. */
	double mGunPutAwayTime = -1.;
	TFunction<void()> mNextWishForGun;
};
