#pragma once

#include "Character/QPCharacterPlayer.h"

/** Moves a player from one portal to another (QPCharacterPortals.cpp). The replicated part of the state is mPortalData. */
struct AQPCharacterPlayer::FPortals
{
	explicit FPortals(AQPCharacterPlayer& player) : mPlayer(player) {}

	void Tick();
	/** Server: ends the trip and moves the player to the exit, even if the portals have been moved or dismantled. */
	void Leave();
	void SnapToExit();

	AQPCharacterPlayer& mPlayer;
	/** Calls SnapToExit shortly after a trip has begun. After the trip, turns movement corrections on again. */
	FTimerHandle mExitTimer;
};
