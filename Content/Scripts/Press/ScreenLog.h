#pragma once

#include "Hearing.h"
#include "ScreenReader.h"
#include "ScreenText.h"

/** Logs changes on the screen and sounds, for players without screen and speakers. */
class FScreenLog
{
public:
	/** Logs the current goal and how to use `Press`, until the first line was entered. */
	void Invite(float realSeconds);
	/** Logs what has changed since the last call. Numbers that change all the time are logged every few seconds. */
	void TellChanges(float realSeconds);
	/** @param player   null while there is none */
	void TellSounds(const APlayerController* player, float deltaSeconds);

	/** Makes TellChanges log the whole screen again. If `hasToldCompass` is set, the player's terminal does not repeat the compass. */
	void StartOver(bool hasToldCompass)
	{
		Told.Empty();
		Text.StartOver(hasToldCompass);
	}
	/** Shows changed numbers immediately after a command. */
	void ExpectChange() { Text.ExpectChange(); }
	/** Shows the status again in the player's terminal, even if it stays the same. */
	void RepeatStatus() { Text.RepeatStatus(); }
	/** Returns the lines as they were last logged. */
	const TArray<FScreenLine>& GetTold() const { return Told; }
	/** Returns true if the screen shows a question that the player has to answer before anything else. */
	bool IsAsking() const;

private:
	TArray<FScreenLine> Told;
	FScreenText Text;
	/** Seconds since the last log entry about constantly changing numbers. */
	float TellTime = 0.f;
	FHearing Ears;
	float ListenTime = 0.f;
};
