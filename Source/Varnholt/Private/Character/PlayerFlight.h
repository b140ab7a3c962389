#pragma once

#include "Character/QPCharacterPlayer.h"

/** Free flight, by the rules or by cheats (QPCharacterFlying.cpp). */
struct AQPCharacterPlayer::FFlight
{
	explicit FFlight(AQPCharacterPlayer& player) : mPlayer(player) {}

	bool MayFly() const;
	void Start();
	void Stop();
	/** Something else moves the body now, and it will not fly afterwards. */
	void Forget();
	/** As the body is left. */
	void Remember();

	AQPCharacterPlayer& mPlayer;
};
