#pragma once

#include "JoinedPlayers.h"
#include "Math/RandomStream.h"
#include "SampleRound.h"

/** A simulated player who plays random rounds, one after the other. */
class FRandomPlayer
{
public:
	FRandomPlayer(const FNetMachine& machine, int32 seed) : Machine(machine), Random(seed) {}

	/** Has to be called once per frame. */
	void Tick();
	/** Number of steps that the player has completed in all rounds. */
	int32 GetNumStepsDone() const { return NumStepsDone + (Round ? Round->GetNumStepsDone() : 0); }

private:
	const FNetMachine& Machine;
	FRandomStream Random;
	TUniquePtr<FSampleRound> Round;
	float TimeLeft = 0.f;
	/** Time that the player has spent in the current round, in seconds of real time. */
	double RealSeconds = 0.;
	int32 NumStepsDone = 0;
	bool bIsResting = false;
};

/**
 * A dedicated server on which Ann plays while Mallory's altered client attacks. Each surface that clients can attack has a test:
 *
 *	TEST_F(Attacks, WithDamagedThings)
 *	{
 *		Attack([](FNetMachine& mallory) { return [&mallory] { SendDamagedThing(mallory); }; });
 *	}
 *
 * Each test runs for some seconds, or as long as the environment variable ALTERED_SECONDS says. MANGLE_SEED=2 attacks in another way.
 */
class FAttackedServerTest : public FJoinedPlayersTest
{
protected:
	/** Attacks in one frame. */
	using FSend = TFunction<void()>;

	explicit FAttackedServerTest(const TCHAR* map = TEXT("Camp"), EHost host = EHost::Dedicated) : FJoinedPlayersTest(map, host)
	{
	}

	/**
	 * Attacks until the time is over. Then the memory must not have grown, Ann must still be in the game, and the world has to load from a
	 * save.
	 *
	 * @param begin   Called when Mallory has joined, which happens again after each time that the server has disconnected her. Returns the
	 *                function that attacks in each frame. Meanwhile, Mallory also plays like an honest player.
	 */
	void Attack(TFunctionRef<FSend(FNetMachine& mallory)> begin);

	/** Returns the duration of an attack in seconds. */
	static double GetSeconds();
	/** Returns the memory that this program uses, in MB. Does not include freed memory that the allocator keeps. */
	static double GetUsedMemory();
	/** False if the attack presses Mallory's keys itself. */
	bool bPlaysRounds = true;

private:
	/** Attacks for this number of seconds, removes Mallory, and returns the used memory in MB. */
	double AttackFor(double seconds, TFunctionRef<FSend(FNetMachine& mallory)> begin);
	void ExpectToLoadFromSave();

	FNetMachine* Ann = nullptr;
	TUniquePtr<FRandomPlayer> Honest;
	/** Number of times that Mallory has joined. */
	int32 NumVisits = 0;
};

/** Fixture of all attacks. Declared here, because the tests of one suite in several files need the same class. */
class Attacks : public FAttackedServerTest
{
};
