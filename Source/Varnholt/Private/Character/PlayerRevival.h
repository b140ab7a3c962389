#pragma once

#include "Character/QPCharacterPlayer.h"

/** How a dead player is brought back by another (QPCharacterRevive.cpp). */
struct AQPCharacterPlayer::FRevival
{
	explicit FRevival(AQPCharacterPlayer& player) : mPlayer(player) {}

	void ReviveWith(void (UQPHealthComponent::*reset)());
	void StartTimer();
	/** False when there was none. */
	bool StopTimer();
	void Complete();
	/** On the machine of whoever revives. Also when there is nobody to revive any more. */
	void BreakOff();

	AQPCharacterPlayer& mPlayer;
	FTimerHandle mTimer;
};
