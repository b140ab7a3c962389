#pragma once

#include "Character/QPCharacterPlayer.h"

/** A player's way from one portal to the other, told in QPCharacterPortals.cpp. What others know of it is mPortalData. */
struct AQPCharacterPlayer::FPortals
{
	explicit FPortals(AQPCharacterPlayer& player) : mPlayer(player) {}

	void Tick();
	/** Server: out at the other end, wherever the portals are by now. */
	void Leave();
	void SnapToExit();

	AQPCharacterPlayer& mPlayer;
	/** Until the body is at the exit; after the way, until both machines know of its end. */
	FTimerHandle mExitTimer;
};
