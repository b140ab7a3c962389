#pragma once

#include "UObject/WeakObjectPtr.h"

class UWorld;

/**
 * Follows the local player to other worlds, for example after `Press Load` or `Press Join`. Commands have to wait until the player has
 * arrived.
 */
class FTravels
{
public:
	enum class EState : uint8
	{
		None,
		UnderWay,
		/** The travel has just failed, and the player stays in the old world. */
		Failed
	};
	/** Has to be called once per frame. */
	EState Update(float realSeconds);
	/** Has to be called when the player has asked for another world, but the travel does not begin at once. */
	void Expect();

private:
	/** Null before the first world. */
	TWeakObjectPtr<const UWorld> World;
	/** Seconds for which the player has been in the new world without being able to act. Negative after the arrival. */
	float ArrivalTime = -1.f;
	/** Seconds until an expected travel counts as failed. 0 if none is expected. */
	float SecondsExpected = 0.f;
	bool HasBegun = false;
};
