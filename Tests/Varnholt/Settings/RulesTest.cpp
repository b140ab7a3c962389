#include "Creatures/QPCreatureSubsystem.h"
#include "Framework/QPGameState.h"
#include "JoinedPlayers.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPSchematicManager.h"
#include "ScreenKeys.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "Settings/QPGameRulesSubsystem.h"

// Every player may change the rules of a world, and all clients show the same rules

namespace
{
	const FString NoPower(TEXT("QP.GameRules.NoPower"));
	const FString NoUnlockCost(TEXT("QP.GameRules.NoUnlockCost"));
	const FString AllTiers(TEXT("QP.GameRules.GiveAllTiers"));
	const FString Phase(TEXT("QP.GameRules.SetGamePhase"));

	class Rules : public FJoinedPlayersTest
	{
	protected:
		static UQPAdvancedGameSettings& OptionsOf(UWorld* world) { return *world->GetSubsystem<UQPAdvancedGameSettings>(); }
		static void Choose(const FNetMachine& client, const FString& rule, bool value)
		{
			client.Do(
				[&]
				{
					OptionsOf(client).SetBoolOptionValue(rule, value);
					OptionsOf(client).ApplyChanges();
				});
		}
		/** Describes the rules as the server or a client shows them. */
		static FString Describe(UWorld* world)
		{
			TMap<FString, FString> shown;
			OptionsOf(world).SerializeSettingsToMap(shown);
			FString text;
			for (const TPair<FString, FString>& rule : shown)
			{
				text += rule.Key.StartsWith(TEXT("QP.GameRules.")) ? rule.Key.RightChop(13) + TEXT("=") + rule.Value + TEXT(" ")
																   : TEXT("");
			}
			return text;
		}
		bool Agree() const { return Describe(Ann) == Describe(Bench.Server) && Describe(Ben) == Describe(Bench.Server); }

		FNetMachine& Ann = Join(TEXT("Ann"));
		FNetMachine& Ben = Join(TEXT("Ben"));
	};
}

TEST_F(Rules, ChangedByAClientApplyToAllPlayers)
{
	const AQPGameState* const state = Bench.Server->GetGameState<AQPGameState>();
	EXPECT_FALSE(state->IsCreativeModeEnabled());
	// Dead players can change options, too.
	GetController(Ann)->Suicide();
	ASSERT_TRUE(Bench.StepUntil([&] { return !GetBody(Ann)->IsAliveAndWell(); }));
	Choose(Ann, NoPower, true);
	Bench.Settle(32);
	EXPECT_TRUE(state->IsCreativeModeEnabled());
	Choose(Ann, NoUnlockCost, true);
	Choose(Ben, AllTiers, true);
	OptionsOf(Ben).SetIntOptionValue(Phase, 2);
	OptionsOf(Ben).ApplyChanges();
	EXPECT_TRUE(Bench.StepUntil([&] { return OptionsOf(Ann).GetIntOptionValue(Phase) == 2; }));
	Bench.Settle(32);
	EXPECT_EQ(TEXT("SetGamePhase=2 GiveAllTiers=True NoUnlockCost=True NoPower=True "), Describe(Bench.Server));
	EXPECT_TRUE(Agree()) << Describe(Ann) << "\n" << Describe(Ben);
	EXPECT_TRUE(state->GetCheatNoPower());
	EXPECT_EQ(
		2, state->GetGamePhaseManager()->GetGamePhaseIndexFromGamePhase(state->GetGamePhaseManager()->GetCurrentGamePhase()));
	TArray<TSubclassOf<UQPSchematic>> milestones;
	state->GetSchematicManager()->GetAllSchematicsOfType(ESchematicType::EST_Milestone, milestones);
	ASSERT_FALSE(milestones.IsEmpty());
	for (const TSubclassOf<UQPSchematic>& milestone : milestones)
	{
		EXPECT_TRUE(state->GetSchematicManager()->IsSchematicPurchased(milestone)) << milestone->GetName();
	}

	// Some changes cannot be undone. The options show that.
	Choose(Ann, AllTiers, false);
	OptionsOf(Ann).SetIntOptionValue(Phase, 1);
	OptionsOf(Ann).ApplyChanges();
	Bench.Settle(32);
	EXPECT_EQ(TEXT("SetGamePhase=2 GiveAllTiers=True NoUnlockCost=True NoPower=True "), Describe(Bench.Server));
	EXPECT_TRUE(Agree()) << Describe(Ann);

	// Two players keep changing the same rule, with different delays.
	for (int32 round = 0; round < 8; ++round)
	{
		Choose(Ann, NoPower, round % 2 != 0);
		Bench.Step(round % 3);
		Choose(Ben, NoPower, round % 2 == 0);
		Bench.Step(round % 4);
		Choose(Ann, NoUnlockCost, round % 2 != 0);
	}
	// With a bad connection, Ann may still see an older choice. She cannot switch off what she sees as switched off.
	Bench.Settle(0);
	Choose(Ann, NoUnlockCost, false);
	Bench.Settle(64);
	EXPECT_FALSE(Describe(Bench.Server).Contains(TEXT("NoUnlockCost"))) << "Ann has switched it off last";
	EXPECT_TRUE(Agree()) << Describe(Bench.Server) << "\n" << Describe(Ann) << "\n" << Describe(Ben);
	Choose(Ben, TEXT("QP.GameRules.DisableArachnidCreatures"), true);
	Bench.Settle(32);
	EXPECT_TRUE(AQPCreatureSubsystem::Get(Bench.Server)->AreArachnidCreaturesDisabled());
	const FNetMachine& late = Join(TEXT("Cleo"));
	Bench.Settle(16);
	EXPECT_EQ(Describe(Bench.Server), Describe(late));
}

TEST_F(Rules, PendingChoicesSurviveServerUpdates)
{
	UQPAdvancedGameSettings& host = OptionsOf(Bench.Server);
	OptionsOf(Ann).SetBoolOptionValue(AllTiers, true);
	host.SetBoolOptionValue(NoPower, true);
	host.SetBoolOptionValue(NoUnlockCost, true);
	host.ApplyChanges();
	Bench.Settle(32);
	EXPECT_EQ(TEXT("NoUnlockCost=True NoPower=True "), Describe(Bench.Server));
	EXPECT_TRUE(OptionsOf(Ann).GetBoolUIDisplayValue(AllTiers)) << "what somebody else is about to choose stays chosen";
	OptionsOf(Ann).ApplyChanges();
	Bench.Settle(32);
	EXPECT_EQ(TEXT("GiveAllTiers=True NoUnlockCost=True NoPower=True "), Describe(Bench.Server));
	EXPECT_TRUE(Agree()) << Describe(Ann);

	// The server's answer to one of the player's own rules must not undo the next change.
	const FString noBuildCost(TEXT("QP.PlayerRules.NoBuildCost"));
	Choose(Ann, TEXT("QP.PlayerRules.FlightMode"), true);
	OptionsOf(Ann).SetBoolOptionValue(noBuildCost, true);
	Bench.Settle(32);
	EXPECT_TRUE(OptionsOf(Ann).GetBoolUIDisplayValue(noBuildCost));
}

TEST_F(Rules, AreChangedInTheOptionsMenuByKeys)
{
	Ann.GetScreen().Tap(EKeys::Escape);
	Bench.Step(4);
	PressOnScreen(Bench, Ann, TEXT("Options"));
	PressOnScreen(Bench, Ann, TEXT("More Machines need no power"));
	Bench.Settle(16);
	EXPECT_FALSE(Bench.Server->GetGameState<AQPGameState>()->GetCheatNoPower()) << "not applied";
	PressOnScreen(Bench, Ann, TEXT("Apply"));
	Bench.Settle(32);
	EXPECT_TRUE(Bench.Server->GetGameState<AQPGameState>()->GetCheatNoPower());
	EXPECT_TRUE(Agree()) << Describe(Bench.Server) << "\n" << Describe(Ann) << "\n" << Describe(Ben);
	ExpectOnScreen(Bench, Ben, TEXT("The rule \"Machines need no power\" is now on for everybody"));

	// It is no news for players who join, even if they see the screen before they receive the rules.
	const FNetMachine& late = Bench.StartClient(TEXT("?Name=Cleo"));
	const AActor* const rules = AQPGameRulesSubsystem::Get(Bench.Server.GetWorld());
	ASSERT_TRUE(Bench.StepUntil([&] { return late.GetWorld() && Bench.GetConnection(late); }));
	Bench.HoldActor(late, rules);
	ExpectOnScreen(Bench, late, TEXT("Health"));
	Bench.Step(Second);
	Bench.HoldActor(late, rules, false);
	ASSERT_TRUE(Bench.StepUntil([&] { return Describe(late) == Describe(Bench.Server); }));
	Bench.Step(Second);
	EXPECT_FALSE(ReadScreen(late).Contains(TEXT("is now on"))) << ReadScreen(late);

	// From there, a guest can also return to the main menu.
	PressOnScreen(Bench, Ann, TEXT("Okay"));
	PressOnScreen(Bench, Ann, TEXT("Leave"));
	EXPECT_TRUE(
		Bench.StepUntil([&] { return Ann.GetWorld() && !Ann->GetNetDriver() && ReadScreen(Ann).Contains(TEXT("Host")); }));
}
