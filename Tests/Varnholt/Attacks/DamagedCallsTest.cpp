#include "AlteredClient.h"
#include "AttackedServer.h"
#include "Mangle.h"
#include "ThingUser.h"

TEST_F(Attacks, WithDamagedCalls)
{
	constexpr int32 CallsPerFrame = 5;
	int32 seed = 0;
	Attack(
		[&](FNetMachine& machine) -> FSend
		{
			const TSharedRef<FAlteredClient> mallory = MakeShared<FAlteredClient>(machine, ++seed);
			const TSharedRef<FThingUser> user = MakeShared<FThingUser>(Bench, machine, seed + GetMangleSeed());
			mallory->DamageCalls();
			return [mallory, user]
			{
				user->Tick();
				mallory->Repeat(CallsPerFrame);
			};
		});
}
