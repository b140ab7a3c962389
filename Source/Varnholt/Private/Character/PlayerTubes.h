#pragma once

#include "Character/QPCharacterPlayer.h"

/** Junction choices and saved trips of a player in tubes (QPCharacterTubes.cpp). */
struct AQPCharacterPlayer::FTubes
{
	explicit FTubes(AQPCharacterPlayer& player) : mPlayer(player) {}

	/** @param isPicked   True if the player chose the exit, false if it is the default one. */
	void ChooseExit(UQPPipeConnectionComponentBase* entry, UQPPipeConnectionComponentBase* exit, bool isPicked);
	void RememberChoice(bool isPicked = false);
	/** Server: returns the exit that the player last chose for an entry, or null. */
	UQPPipeConnectionComponentBase* FindPickedExit(const UQPPipeConnectionComponentBase* entry) const;
	/** Stores the trip for the save, and for a player who returns. */
	void RememberTrip();
	void ResumeTrip();

	AQPCharacterPlayer& mPlayer;

	/** Exit that is used for an entry of a junction. */
	struct FChoice
	{
		TWeakObjectPtr<UQPPipeConnectionComponentBase> Entry;
		TWeakObjectPtr<UQPPipeConnectionComponentBase> Exit;
		bool IsPicked = false;
	};
	/** Oldest first. */
	TArray<FChoice> mChoices;
};
