#pragma once

#include "Hearing.h"
#include "ScreenReader.h"

/** Writes into the log what changes on the screen, and what is heard, for whoever has neither screen nor loudspeaker. */
class FScreenLog
{
public:
	/** Tells whoever has typed nothing yet what to do next, and how to see more. */
	void Invite(float realSeconds);
	/** Since the last frame. Of what counts all the time, only now and then. */
	void TellChanges(float realSeconds);
	/** @param player   null while there is none */
	void TellSounds(const APlayerController* player, float deltaSeconds);

	/** All that is on the screen is told once more. */
	void StartOver() { Told.Empty(); }
	/** The screen, as it was told. */
	const TArray<FScreenLine>& GetTold() const { return Told; }
	/** Only an answer takes that away. */
	bool IsAsking() const;

private:
	TArray<FScreenLine> Told;
	/** Since numbers that go on and on were told. */
	float TellTime = 0.f;
	FHearing Ears;
	float ListenTime = 0.f;
};
