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
	/** Stores the current trip through the tubes, for the save and for a player who leaves the game and returns. */
	void RememberTrip();
	void ResumeTrip();

	AQPCharacterPlayer& mPlayer;

	/** A choice at a junction: the exit through which the player leaves after arriving at Entry. */
	struct FChoice
	{
		TWeakObjectPtr<UQPPipeConnectionComponentBase> Entry;
		TWeakObjectPtr<UQPPipeConnectionComponentBase> Exit;
		bool IsPicked = false;
	};
	/** Sorted from the oldest to the latest choice. */
	TArray<FChoice> mChoices;
};
