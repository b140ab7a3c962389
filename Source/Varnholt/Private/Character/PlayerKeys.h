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
	 * Returns true while the server is still putting the build gun away. In this case, stores `wish`, and FollowWishForGun calls it later.
	 * A new call replaces the stored function.
	 */
	bool WaitForGun(TFunction<void()> wish);
	/** Called when the active equipment has changed. If the build gun has been put away, calls the function that WaitForGun has stored. */
	void FollowWishForGun();

	AQPCharacterPlayer& mPlayer;
	EActionsToBind mBound = EActionsToBind::None;
	TWeakObjectPtr<UUserWidget> mMenu;
	/** Counts down the frames after a menu was closed. Until it is 0, the key that closed the menu cannot open another one. */
	int32 mFramesAfterMenu = 0;
	FVector2D mRadialMenuDirection = FVector2D::ZeroVector;
	/** World time of the last press of the jump key, in seconds. Negative if there was none. */
	double mLastJumpPress = -1.;
	/** World time at which the server was asked to put the build gun away. Negative if no answer is pending. */
	double mGunPutAwayTime = -1.;
	TFunction<void()> mNextWishForGun;
};
