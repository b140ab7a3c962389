#pragma once

#include "Character/QPCharacterPlayer.h"

/** Which of a player's keys count, and what they remember (QPCharacterInput.cpp). */
struct AQPCharacterPlayer::FKeys
{
	explicit FKeys(AQPCharacterPlayer& player) : mPlayer(player) {}

	void Update(bool isLocallyPossessed);
	/** Those for doing things and for changing tools count while neither a window nor photo mode forbids them. */
	void UpdateForbidden();
	void CloseEmoteWheel();
	void CycleEquipment(bool up);
	/** True while the server still puts the build gun away: nothing takes it out before that, and the last wish waits. */
	bool WaitForGun(TFunction<void()> wish);
	/** When other tools are in the hands. */
	void FollowWishForGun();

	AQPCharacterPlayer& mPlayer;
	EActionsToBind mBound = EActionsToBind::None;
	TWeakObjectPtr<UUserWidget> mMenu;
	/** So many are left in which the key that closed a menu opens none. */
	int32 mFramesAfterMenu = 0;
	FVector2D mRadialMenuDirection = FVector2D::ZeroVector;
	/** Seconds of the world. */
	double mLastJumpPress = -1.;
	/** When the server was asked to put the build gun away. Below 0 once it has. */
	double mGunPutAwayTime = -1.;
	TFunction<void()> mNextWishForGun;
};
