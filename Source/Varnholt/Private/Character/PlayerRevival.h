#pragma once

#include "Character/QPCharacterPlayer.h"

/** Revival of a dead player by another one (QPCharacterRevive.cpp). */
struct AQPCharacterPlayer::FRevival
{
	explicit FRevival(AQPCharacterPlayer& player) : mPlayer(player) {}

	void ReviveWith(void (UQPHealthComponent::*reset)());
	void StartTimer();
	/** Returns false if the timer was not running. */
	bool StopTimer();
	void Complete();
	/** Cancels the revival, if there is one. Called on the reviver's computer. */
	void BreakOff();

	AQPCharacterPlayer& mPlayer;
	FTimerHandle mTimer;
};
