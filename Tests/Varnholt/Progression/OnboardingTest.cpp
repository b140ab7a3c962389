#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "ContentBench.h"
#include "Engine/DamageEvents.h"
#include "EngineUtils.h"
#include "Framework/QPSubsystemClasses.h"
#include "Interface/QPHUD.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "ProgressingPlayers.h"
#include "Progression/QPMessage.h"
#include "Progression/QPOnboardingStep.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPStartingPod.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Progression/QPStorySubsystem.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Saving/QPSaveSession.h"
#include "TestPlayer.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	/** The first player of this world arrives in a drop pod. */
	class Onboarding : public FJoinedPlayersTest
	{
	protected:
		Onboarding() : FJoinedPlayersTest(TEXT("FlatGround")) {}

		static void SetUpTestSuite()
		{
			FJoinedPlayersTest::SetUpTestSuite();
			GetMutableDefault<UQPSubsystemClasses>()->mTutorialIntroManagerClass =
				LoadSample<AQPTutorialIntroManager>(TEXT("Progression/BP_ArrivalManager"));
		}
		static void TearDownTestSuite() { GetMutableDefault<UQPSubsystemClasses>()->ReloadConfig(); }

		AQPTutorialIntroManager& Get(UWorld* world) const { return *AQPTutorialIntroManager::Get(world); }
		FString GetStep(UWorld* world) const { return GetNameSafe(Get(world).GetCurrentOnboardingStep()); }
	};
}

TEST_F(Onboarding, LeadsFromThePodToTheOre)
{
	FNetMachine& ann = Bench.AddClient(TEXT("?Name=Ann"));
	ASSERT_TRUE(Bench.StepUntil(
		[&]
		{
			const AQPCharacterPlayer* const body = GetBody(ann);
			return body && body->IsPlayingIntroSequence() && body->GetIntroSequencePod() &&
				   body->IsAttachedTo(body->GetIntroSequencePod());
		}));
	AQPStartingPod* const pod = CastChecked<AQPStartingPod>(GetBody(ann)->GetIntroSequencePod());
	EXPECT_EQ(GetStep(Bench.Server), TEXT("Step_Arrival"));
	EXPECT_FALSE(IQPDismantleInterface::Execute_CanDismantle(pod));
	TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
	IQPDismantleInterface::Execute_GetDismantleDisqualifiers(pod, reasons, {});
	ASSERT_EQ(reasons.Num(), 1);
	EXPECT_EQ(UQPConstructDisqualifier::GetDisqualifyingText(reasons[0]).ToString(), TEXT("Wait until the arrival is over"));

	const UQPSaveSession* const saves = UQPSaveSession::Get(Bench.Server);
	EXPECT_FALSE(saves->IsAutosaveOn()) << "not from within the pod";

	// The pod opens and she can walk. Until then she takes no damage, not even from Suicide().
	GetController(ann)->Suicide();
	const AQPCharacterPlayer* const onServer = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	bool wasInDanger = false;
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			wasInDanger |= onServer->IsPlayingIntroSequence() && onServer->ShouldTakeDamage(1, FDamageEvent(), nullptr, nullptr);
			return !GetBody(ann)->IsPlayingIntroSequence();
		},
		20.f));
	EXPECT_FALSE(wasInDanger);
	EXPECT_TRUE(onServer->IsAliveAndWell());
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(ann)->IsAttachedTo(pod); }));
	EXPECT_TRUE(Bench.StepUntil([&] { return Get(Bench.Server).GetIsIntroSequenceDone(); }));
	EXPECT_TRUE(saves->IsAutosaveOn());
	EXPECT_FALSE(ann.GetController()->IsLookInputIgnored());
	EXPECT_TRUE(GetBody(ann)->bUseControllerRotationYaw);
	EXPECT_FALSE(Get(ann.GetWorld()).GetCanSkipTutorial());
	EXPECT_FALSE(GetController(ann)->GetHUD<AQPHUD>()->GetPartialSelvoMode());
	// Then Mara speaks, and the next step begins after her message.
	EXPECT_TRUE(Bench.StepUntil([&] { return GetStep(ann.GetWorld()) == TEXT("Step_Pod"); }, 20.f)) << "without the one left out";

	// Players who join later do not arrive in a pod.
	const FNetMachine& ben = Join(TEXT("Ben"));
	EXPECT_FALSE(GetBody(ben)->IsPlayingIntroSequence());
	AQPStatisticsSubsystem::Get(Bench.Server)
		->Stat_ItemsPickedUp(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronOre")), FindOnServer(TEXT("Ben")), 1);
	EXPECT_EQ(GetStep(Bench.Server), TEXT("Step_Pod")) << "out of turn";
	for (TActorIterator<AQPStartingPod> landed(Bench.Server); landed; ++landed)
	{
		TArray<FInventoryStack> refund;
		IQPDismantleInterface::Execute_GetDismantleRefund(*landed, refund, false);
		EXPECT_EQ(refund.Num(), 1) << "parts for the first buildings";
		IQPDismantleInterface::Execute_Dismantle(*landed);
	}
	EXPECT_TRUE(Bench.StepUntil([&] { return !TActorIterator<AQPStartingPod>(ben.GetWorld()); })) << "gone for everybody";
	AQPStatisticsSubsystem::Get(Bench.Server)
		->Stat_ItemsPickedUp(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronOre")), FindOnServer(TEXT("Ben")), 1);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetStep(ben.GetWorld()) == TEXT("Step_Centre"); }));
}

TEST_F(Onboarding, SkippingTheIntroPutsPlayersBesideThePod)
{
	FNetMachine& ann = Bench.AddClient(TEXT("?Name=Ann"));
	ASSERT_TRUE(Bench.StepUntil(
		[&] { return GetBody(ann) && GetBody(ann)->GetIntroSequencePod() && Get(ann.GetWorld()).GetCanSkipTutorial(); }));
	const FVector place = GetBody(ann)->GetIntroSequencePod()->GetActorLocation();
	ann.Do([&] { Get(ann.GetWorld()).StartSkipIntroSequence(); });
	Bench.Step(16);
	EXPECT_TRUE(GetBody(ann)->IsPlayingIntroSequence()) << "not before the key was held long enough";
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(ann)->IsPlayingIntroSequence(); }, 2.f));
	Bench.Settle(32);
	EXPECT_TRUE(Get(Bench.Server).GetIsIntroSequenceDone());
	EXPECT_NEAR(FVector::Dist2D(GetBody(ann)->GetActorLocation(), place), 300, 60);
	EXPECT_FALSE(GetBody(ann)->GetIntroSequencePod());
}

TEST_F(Onboarding, StepsThatWereDoneEarlierAreSkipped)
{
	AQPTutorialIntroManager& intro = Get(Bench.Server);
	AQPSchematicManager& schematics = *AQPSchematicManager::Get(Bench.Server);
	const auto buy = [&](const TCHAR* upgrade) { schematics.GiveAccessToSchematic(LoadSample<UQPSchematic>(upgrade), nullptr); };
	intro.OnDismantleDropPod();
	intro.SetTradingpostBuilt(true);
	buy(TEXT("Progression/Upgrade_1"));
	buy(TEXT("Progression/Upgrade_2"));
	EXPECT_EQ(GetStep(Bench.Server), TEXT("Step_Arrival"));

	intro.CompleteOnboardingStep(intro.GetCurrentOnboardingStep());
	intro.CompleteOnboardingStep(intro.GetCurrentOnboardingStep());
	EXPECT_EQ(GetStep(Bench.Server), TEXT("Step_Upgrade3"))
		<< "the pod is gone, and the centre stands, with two upgrades: whoever had the iron for that need not dig";
}

TEST_F(Onboarding, SkipsTheOreStepIfTheBaseCentreStands)
{
	AQPTutorialIntroManager& intro = Get(Bench.Server);
	while (GetStep(Bench.Server) != TEXT("Step_Ore"))
	{
		intro.CompleteOnboardingStep(intro.GetCurrentOnboardingStep());
	}
	UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(
		LoadSample<AQPBuildable>(TEXT("Building/Build_BaseCentre")), FTransform(FVector(3000, 0, 0)), Bench.Server);
	EXPECT_EQ(GetStep(Bench.Server), TEXT("Step_Upgrade1"))
		<< "all milestones but the first ones wait for the last of these steps";
}

TEST_F(Onboarding, GoesOnForOthersWhenTheFirstPlayerLeaves)
{
	FNetMachine& ann = Bench.AddClient(TEXT("?Name=Ann"));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ann) && GetBody(ann)->IsPlayingIntroSequence(); }));
	Bench.RemoveClient(ann);
	EXPECT_TRUE(Bench.StepUntil([&] { return Get(Bench.Server).GetIsIntroSequenceDone(); }, 20.f));
	Bench.Step(64);
	EXPECT_EQ(GetStep(Bench.Server), TEXT("Step_Landed"));

	Join(TEXT("Ben"));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetStep(Bench.Server) == TEXT("Step_Pod"); })) << "nobody heard the message";
	Get(Bench.Server).OnDismantleDropPod();
	EXPECT_EQ(GetStep(Bench.Server), TEXT("Step_Ore")) << "he has none yet";
}

TEST(MapsWithoutLanding, StartOnboardingWithTheFirstPossibleStep)
{
	for (const auto& [map, step] :
		{std::pair(TEXT("Hills"), TEXT("Step_Ore")), std::pair(TEXT("FlatGround"), TEXT("Step_Centre"))})
	{
		const FTestWorld world({.Map = map, .GameInstance = UQPGameInstance::StaticClass()});
		EXPECT_EQ(GetNameSafe(AQPTutorialIntroManager::Get(world)->GetCurrentOnboardingStep()), step);
		const FTestPlayer ann(world);
		AQPStatisticsSubsystem::Get(static_cast<UWorld*>(world))
			->Stat_ItemsPickedUp(
				LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Stone")), ann->GetPlayerState<AQPPlayerState>(), 1);
		EXPECT_EQ(GetNameSafe(AQPTutorialIntroManager::Get(world)->GetCurrentOnboardingStep()), step) << "stone is no ore";
	}
}

TEST(SkippedOnboardingSteps, TriggerNoMessages)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Messages.json"), R"({
		"Message_Skipped": { "type": "QPMessage", "mCanBeQueued": true,
			"mTrigger": { "class": "When_Onboarding", "mOnboardingStep": "Step_Upgrade1" } },
		"Message_Current": { "type": "QPMessage", "mCanBeQueued": true,
			"mTrigger": { "class": "When_Onboarding", "mOnboardingStep": "Step_Upgrade2" } }
	})");
	FTestWorld world({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()});
	const FTestPlayer ann(world);
	world.Step();
	AQPTutorialIntroManager& intro = *AQPTutorialIntroManager::Get(world);
	ASSERT_EQ(GetNameSafe(intro.GetCurrentOnboardingStep()), TEXT("Step_Centre"));
	intro.CompleteOnboardingStep(intro.GetCurrentOnboardingStep());
	intro.CompleteOnboardingStep(intro.GetCurrentOnboardingStep());
	world.Step(0.25f, 40);
	const auto played = AQPStorySubsystem::Get(static_cast<UWorld*>(world))->GetAllPlayedMessages();
	ASSERT_EQ(played.Num(), 1);
	EXPECT_EQ(played[0]->GetName(), TEXT("Message_Current"));
}

TEST(SwitchedOffOnboarding, IsCompleteFromTheStart)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Manager.json"),
		R"({ "NoIntro": { "parent": "/Game/Progression/BP_ArrivalManager", "mHasCompletedIntroTutorial": true } })");
	GetMutableDefault<UQPSubsystemClasses>()->mTutorialIntroManagerClass =
		LoadClass<AQPTutorialIntroManager>(nullptr, TEXT("/Test/NoIntro.NoIntro_C"));
	{
		const FTestWorld world({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()});
		const AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(world);
		EXPECT_EQ(GetNameSafe(intro->GetCurrentOnboardingStep()), TEXT("Step_Done"));
		EXPECT_TRUE(intro->GetIsIntroSequenceDone());
	}
	GetMutableDefault<UQPSubsystemClasses>()->ReloadConfig();
}

namespace
{
	int32 NumSkips = 0;
	const FScriptBodyRegistration CountSkip(TEXT("Test.CountSkip"), MakeScriptBody([](AQPStartingPod*) { ++NumSkips; }));

	struct FOtherIntro : FContentFolder
	{
		FOtherIntro() : FContentFolder(TEXT("/Intro/"))
		{
			Write(TEXT("Intro.json"), R"({
				"Pod": { "parent": "/Game/Progression/BP_ArrivalPod", "events": { "Local_SkipIntroSequence": "Test.CountSkip" } },
				"Manager": { "parent": "/Game/Progression/BP_ArrivalManager", "mStartingPodClass": "Pod",
					"mStunSpearItemClass": "/Game/Equipment/Desc_Rifle" }
			})");
			GetMutableDefault<UQPSubsystemClasses>()->mTutorialIntroManagerClass =
				LoadClass<AQPTutorialIntroManager>(nullptr, TEXT("/Intro/Manager.Manager_C"));
		}
		~FOtherIntro() { GetMutableDefault<UQPSubsystemClasses>()->ReloadConfig(); }
	};
	class OtherOnboarding : private FOtherIntro, public FJoinedPlayersTest
	{
	};
}

TEST_F(OtherOnboarding, HearsOnceOnEachMachineThatTheIntroWasSkipped)
{
	FNetMachine& ann = Bench.AddClient(TEXT("?Name=Ann"));
	const auto getIntro = [&] { return AQPTutorialIntroManager::Get(ann.GetWorld()); };
	ASSERT_TRUE(Bench.StepUntil([&] { return getIntro() && getIntro()->GetCanSkipTutorial(); }));
	NumSkips = 0;
	ann.Do([&] { getIntro()->StartSkipIntroSequence(); });
	Bench.Settle(3 * Second);
	EXPECT_EQ(NumSkips, 2);
}

TEST_F(OtherOnboarding, SkipsTheWeaponStepIfAPlayerHoldsTheWeapon)
{
	UQPOnboardingStep* const weapon = LoadObject<UQPOnboardingStep>(nullptr, TEXT("/Game/Progression/Step_Stick.Step_Stick"));
	const TGuardValue<bool> included(weapon->mExcludeFromOnboarding, false);
	Bench.AddClient(TEXT("?Name=Ann"));
	ASSERT_TRUE(Bench.StepUntil([&] { return FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>() != nullptr; }));
	FindOnServer(TEXT("Ann"))
		->GetPawn<AQPCharacterPlayer>()
		->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)
		->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_Rifle"))));
	Bench.Step(8);
	AQPTutorialIntroManager& intro = *AQPTutorialIntroManager::Get(Bench.Server.GetWorld());
	intro.CompleteOnboardingStep(intro.GetCurrentOnboardingStep());
	intro.CompleteOnboardingStep(intro.GetCurrentOnboardingStep());
	EXPECT_EQ(GetNameSafe(intro.GetCurrentOnboardingStep()), TEXT("Step_Pod"));
}
