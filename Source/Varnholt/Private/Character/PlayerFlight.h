#pragma once

#include "Character/QPCharacterPlayer.h"

/** Free flight, allowed by the game rules or by cheats (QPCharacterFlying.cpp). */
struct AQPCharacterPlayer::FFlight
{
	explicit FFlight(AQPCharacterPlayer& player) : mPlayer(player) {}

	bool MayFly() const;
	void Start();
	void Stop();
	/** Ends the flight without changing the movement mode, because something else moves the character now. */
	void Forget();
	/** Stores for the save, and for the next possession, whether the player is flying. */
	void Remember();

	AQPCharacterPlayer& mPlayer;
};
