#pragma once

#include "Character/QPCharacterPlayer.h"

/** What a player's body keeps of its ways through tubes (QPCharacterTubes.cpp). */
struct AQPCharacterPlayer::FTubes
{
	explicit FTubes(AQPCharacterPlayer& player) : mPlayer(player) {}

	void ChooseExit(UQPPipeConnectionComponentBase* entry, UQPPipeConnectionComponentBase* exit);
	void RememberChoice();
	/** For the save, and for a player who comes back. */
	void RememberTrip();
	void ResumeTrip();

	AQPCharacterPlayer& mPlayer;

	/** What was picked for a way into a junction. */
	struct FChoice
	{
		TWeakObjectPtr<UQPPipeConnectionComponentBase> Entry;
		TWeakObjectPtr<UQPPipeConnectionComponentBase> Exit;
	};
	/** Oldest first. */
	TArray<FChoice> mChoices;
};
