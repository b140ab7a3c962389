#include "AlteredClient.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"

// A player may send any call with any arguments to the server. At worst, this costs that player the place in the game.

namespace
{
	class HostileCalls : public FJoinedPlayersTest
	{
	protected:
		HostileCalls() : FJoinedPlayersTest(TEXT("Camp")) {}

		/** Describes a player's location, health and inventory. */
		FString Describe(const TCHAR* name) const
		{
			const AQPPlayerState* const player = FindOnServer(name);
			const AQPCharacterPlayer* const body = player ? player->GetPawn<AQPCharacterPlayer>() : nullptr;
			TArray<FInventoryStack> stacks;
			if (body)
			{
				body->GetInventory()->GetInventoryStacks(stacks);
			}
			FString text =
				body ? FString::Printf(TEXT("%s alive %d"), *body->GetActorLocation().ToCompactString(), body->IsAliveAndWell())
					 : FString(TEXT("gone"));
			for (const FInventoryStack& stack : stacks)
			{
				text += FString::Printf(TEXT(", %d %s"), stack.NumItems, *GetNameSafe(stack.Item.GetItemClass()));
			}
			return text;
		}
	};
}

TEST_F(HostileCalls, DoNotHarmTheServerOrOtherPlayers)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	Bench.Step(32);
	const FString before = Describe(TEXT("Ann"));
	for (int32 round = 0; round < 4; ++round)
	{
		FNetMachine* const client = &Join(TEXT("Mallory"));
		FAlteredClient mallory(*client, round);
		for (int32 pass = 0; pass < 5 && GetController(*client); ++pass)
		{
			// The server accepts build gun calls only while the gun is equipped.
			if (GetBody(*client) && !GetBody(*client)->IsBuildGunEquipped())
			{
				pass % 2 ? GetBody(*client)->HotKeyDismantle()
						 : GetBody(*client)->HotKeyRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildLowPole")));
				Bench.Step(10);
			}
			mallory.Send(300);
			Bench.Step(3);
		}
		Bench.RemoveClient(*client);
		Bench.Step(3);
	}
	EXPECT_EQ(Describe(TEXT("Ann")), before);
	EXPECT_TRUE(GetBody(ann) && GetBody(ann)->IsAliveAndWell());
}
