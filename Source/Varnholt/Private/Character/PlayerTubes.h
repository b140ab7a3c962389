#pragma once

#include "Character/QPCharacterPlayer.h"

/** What a player's body keeps of its ways through tubes (QPCharacterTubes.cpp). */
struct AQPCharacterPlayer::FTubes
{
	explicit FTubes(AQPCharacterPlayer& player) : mPlayer(player) {}

	/** @param isPicked   By the player; else it is only the usual one. */
	void ChooseExit(UQPPipeConnectionComponentBase* entry, UQPPipeConnectionComponentBase* exit, bool isPicked);
	void RememberChoice(bool isPicked = false);
	/** Server: null where the player never picked any. */
	UQPPipeConnectionComponentBase* FindPickedExit(const UQPPipeConnectionComponentBase* entry) const;
	/** For the save, and for a player who comes back. */
	void RememberTrip();
	void ResumeTrip();

	AQPCharacterPlayer& mPlayer;

	/** Where a way into a junction leads. */
	struct FChoice
	{
		TWeakObjectPtr<UQPPipeConnectionComponentBase> Entry;
		TWeakObjectPtr<UQPPipeConnectionComponentBase> Exit;
		bool IsPicked = false;
	};
	/** Oldest first. */
	TArray<FChoice> mChoices;
};
