#include "AlteredClient.h"
#include "AttackedServer.h"

TEST_F(Attacks, WithDamagedCalls)
{
	constexpr int32 CallsPerFrame = 5;
	int32 seed = 0;
	Attack(
		[&](FNetMachine& machine) -> FSend
		{
			const TSharedRef<FAlteredClient> mallory = MakeShared<FAlteredClient>(machine, ++seed);
			mallory->DamageCalls();
			return [mallory] { mallory->Repeat(CallsPerFrame); };
		});
}
