#include "ContentBench.h"
#include "Equipment/QPHealthComponent.h"
#include "Framework/QPGameState.h"
#include "Items/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "Progression/QPOnboardingStep.h"
#include "Progression/QPTutorialIntroManager.h"

namespace
{
	class Controlling : public FJoinedPlayersTest
	{
	};
}

TEST_F(Controlling, GivesBackWhatThoseKeptWhoLeftDead)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPCharacterPlayer* const body = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	const int32 carried = body->GetInventory()->GetNumItems(nullptr);
	EXPECT_GT(carried, 0);
	// She keeps what would have been dropped.
	body->mOnDeathCrateSpawned.AddLambda(
		[](EPlayerKeepInventoryMode, FInventoryToRespawnWith& kept, TArray<FInventoryStack>& dropped)
		{ kept.mInventoryStacks = Exchange(dropped, TArray<FInventoryStack>()); });
	GetController(ann)->Suicide();
	EXPECT_TRUE(Bench.StepUntil([&] { return !body->IsAliveAndWell(); }));
	Bench.RemoveClient(ann);
	EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Ann")); }, 200));
	EXPECT_TRUE(body->GetTearOff());
	EXPECT_TRUE(body->GetInventory()->IsEmpty());

	Join(TEXT("Ann"));
	const AQPCharacterPlayer* const next = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	EXPECT_NE(next, body);
	EXPECT_EQ(next->GetInventory()->GetNumItems(nullptr), carried);
}

TEST_F(Controlling, LetsNewPlayersDoOnlyWhatTheyHaveLearnt)
{
	const FContentFolder steps(TEXT("/Steps/"));
	steps.Write(
		TEXT("Steps.json"), R"({ "Step_Land": { "type": "QPOnboardingStep", "mDisabledInputGate": { "mBuildGun": true } } })");
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPGameState::Find(Bench.Server)
		->GetTutorialIntroManager()
		->SetCurrentOnboardingStep(LoadObject<UQPOnboardingStep>(nullptr, TEXT("/Steps/Step_Land.Step_Land")));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetController(ann)->GetDisabledInputGate().mBuildGun; }));

	// Something else has had its say meanwhile.
	GetController(ann)->SetDisabledInputGate(FDisabledInputGate(true));
	GetController(ann)->ResetDisabledInputGate();
	EXPECT_TRUE(GetController(ann)->GetDisabledInputGate().mBuildGun);
	EXPECT_FALSE(GetController(ann)->GetDisabledInputGate().mJump);
}
