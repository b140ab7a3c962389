#pragma once

#include "Character/QPCharacterPlayer.h"

/** Free flight, by the rules or by cheats (QPCharacterFlying.cpp). */
struct AQPCharacterPlayer::FFlight
{
	explicit FFlight(AQPCharacterPlayer& player) : mPlayer(player) {}

	bool MayFly() const;
	void Start();
	void Stop();
	/** As the body is left. */
	void Remember();

	AQPCharacterPlayer& mPlayer;
};
