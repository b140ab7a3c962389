#pragma once

#include "Character/QPCharacterPlayer.h"

/** Free flight, allowed by the game rules or by cheats (QPCharacterFlying.cpp). */
struct AQPCharacterPlayer::FFlight
{
	explicit FFlight(AQPCharacterPlayer& player) : mPlayer(player) {}

	bool MayFly() const;
	void Start();
	void Stop();
	/** Called when something else moves the character, for example a tube. Ends the flight without changing the movement mode. */
	void Forget();
	/** Stores whether the player is flying, for the save and for the next time that the player controls the character. */
	void Remember();

	AQPCharacterPlayer& mPlayer;
};
