#pragma once

#include "Character/QPCharacterPlayer.h"

/** Radiation, water and time in the air (QPCharacterHazards.cpp). */
struct AQPCharacterPlayer::FHazards
{
	explicit FHazards(AQPCharacterPlayer& player) : mPlayer(player) {}

	void StartRadiation();
	void StopRadiation();
	void ShowRadiation();
	void TickWater();
	void CountTimeInAir(bool active);
	void EarnTimeInAir();

	AQPCharacterPlayer& mPlayer;
	/** Seconds of exposure to radiation for which the player has not taken damage yet. */
	float mSecondsExposed = 0.f;
	FTimerHandle mStopRadiationTimer;
	float mDrownCountdown = 0.f;
	bool mIsInWater = false;
	FTimerHandle mTimeInAirTimer;
};
