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
	/**
	 * Returns true while the server is still putting the build gun away. FollowWishForGun then calls the function as soon as the build gun
	 * is put away. If this is called several times, only the last function is kept.
	 */
	bool WaitForGun(TFunction<void()> wish);
	/** Called when the active equipment has changed. Calls the function of WaitForGun if the build gun has been put away. */
	void FollowWishForGun();

	AQPCharacterPlayer& mPlayer;
	EActionsToBind mBound = EActionsToBind::None;
	TWeakObjectPtr<UUserWidget> mMenu;
	/** Frames left in which the key that closed a menu does not open another one. */
	int32 mFramesAfterMenu = 0;
	FVector2D mRadialMenuDirection = FVector2D::ZeroVector;
	/** World time in seconds. */
	double mLastJumpPress = -1.;
	/** World time at which the server was asked to put the build gun away. Negative if no answer is pending. */
	double mGunPutAwayTime = -1.;
	TFunction<void()> mNextWishForGun;
};
