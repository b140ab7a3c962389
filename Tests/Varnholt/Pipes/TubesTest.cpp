#include "Async/TaskGraphInterfaces.h"
#include "Buildables/QPDismantleInterface.h"
#include "Camera/PlayerCameraManager.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Content/ContentLoaders.h"
#include "ContentBench.h"
#include "Equipment/QPEquipment.h"
#include "Equipment/QPHealthComponent.h"
#include "Framework/QPGameMode.h"
#include "Interface/QPGameUI.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "JoinedPlayers.h"
#include "Pipes/Tubes/QPBuildablePassthroughPipeHyper.h"
#include "Pipes/Tubes/QPBuildablePipeHyper.h"
#include "Pipes/Tubes/QPBuildablePipeHyperBooster.h"
#include "Pipes/Tubes/QPBuildablePipeHyperJunction.h"
#include "Pipes/Tubes/QPPipeConnectionComponentHyper.h"
#include "Pipes/Tubes/QPPipeHyperStart.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "Progression/QPTutorialIntroManager.h"
#include "SampleContent.h"
#include "ScreenKeys.h"
#include "UObject/GarbageCollection.h"
#include "Vehicles/QPWheeledVehicle.h"

// Players travel through tubes, and all clients see them

namespace
{
	class Tubes : public FJoinedPlayersTest
	{
	protected:
		explicit Tubes(EHost host = EHost::Dedicated) : FJoinedPlayersTest(TEXT("FlatGround"), host) {}

		static constexpr float Frame = 1.f / 60;

		template <typename T>
		T* Spawn(const TCHAR* name, const FVector& place, const FRotator& rotation = FRotator::ZeroRotator)
		{
			return Bench.Server->SpawnActor<T>(LoadSample<T>(TEXT("Pipes"), name), place, rotation);
		}
		/** Adds a tube with smooth bends that starts at a connection. The points are relative to the tube. */
		AQPBuildablePipeHyper* AddTube(UQPPipeConnectionComponentBase* from, const TArray<FVector>& points)
		{
			const FTransform place(from->GetComponentLocation());
			AQPBuildablePipeHyper* const tube = Bench.Server->SpawnActorDeferred<AQPBuildablePipeHyper>(
				LoadSample<AQPBuildablePipeHyper>(TEXT("Pipes/Build_Tube")), place);
			for (int32 index = 0; index < points.Num(); ++index)
			{
				const FVector way = points[FMath::Min(index + 1, points.Num() - 1)] - points[FMath::Max(index - 1, 0)];
				const FVector tangent = index > 0 && index < points.Num() - 1 ? way / 2 : way;
				tube->GetMutableSplinePointData()->Add({points[index], tangent, tangent});
			}
			tube->GetConnection0()->SetConnection(from);
			tube->FinishSpawning(place);
			return tube;
		}
		void Go(float seconds)
		{
			for (float time = 0; time < seconds; time += Frame)
			{
				Bench.Step(1, Frame);
			}
		}
		static bool IsInTube(const AQPCharacterPlayer* body) { return body->GetQPMovementComponent()->IsInHyperPipe(); }
		/** Strength of the camera effect that shows the speed. */
		static float GetRush(const FNetMachine& client)
		{
			return client.GetController()->PlayerCameraManager->GetCameraEffectStrength();
		}
		AQPCharacterPlayer* FindBodyOnServer(const TCHAR* name) const
		{
			return FindOnServer(name)->GetPawn<AQPCharacterPlayer>();
		}
	};

	class TubesOfAHost : public Tubes
	{
	protected:
		TubesOfAHost() : Tubes(EHost::Playing) {}
	};
}

TEST_F(Tubes, CarryTwoPlayersSmoothlyDespiteLag)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	AQPPipeHyperStart* const entrance = Spawn<AQPPipeHyperStart>(TEXT("Build_TubeEntrance"), FVector(0, 0, 0));
	// Up, around a bend, down again, and straight out
	AQPBuildablePipeHyper* const rise = AddTube(
		entrance->GetConnection0(), {FVector::ZeroVector, FVector(1500, 0, 0), FVector(3000, 0, 800), FVector(4000, 1000, 1500)});
	AQPBuildablePipeHyper* const exit =
		AddTube(rise->GetConnection1(), {FVector::ZeroVector, FVector(0, 1500, 0), FVector(-1000, 2500, -800),
											FVector(-3000, 2500, -1200), FVector(-5000, 2500, -1200)});
	const FVector end = exit->GetConnection1()->GetComponentLocation();
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, exit) && Bench.FindCopy(ben, exit); }));
	Bench.Network.SetConditions({.Delay = 0.15f, .Jitter = 0.02f, .Loss = 0.05f});
	Go(1);

	struct FTraveller
	{
		AQPCharacterPlayer* OnServer;
		AQPCharacterPlayer* Own;
		AQPCharacterPlayer* Seen;
		FVector LastOwn;
		FVector LastSeen;
		double WorstOwn = 0;
		double WorstSeen = 0;
	};
	TArray<FTraveller> travellers;
	for (const TCHAR* const name : {TEXT("Ann"), TEXT("Ben")})
	{
		AQPCharacterPlayer* const body = FindBodyOnServer(name);
		const bool isAnn = travellers.IsEmpty();
		travellers.Add({body, Bench.FindCopy(isAnn ? ann : ben, body), Bench.FindCopy(isAnn ? ben : ann, body)});
	}
	for (FTraveller& traveller : travellers)
	{
		ASSERT_TRUE(traveller.OnServer->GetQPMovementComponent()->EnterPipeHyper(entrance));
		// The second player enters a little later.
		Go(0.7f);
	}
	for (FTraveller& traveller : travellers)
	{
		ASSERT_TRUE(Bench.StepUntil([&] { return IsInTube(traveller.Own) && IsInTube(traveller.Seen); }));
		traveller.LastOwn = traveller.Own->GetActorLocation();
		traveller.LastSeen = traveller.Seen->GetActorLocation();
	}
	const auto getCameraDistance = [](const AQPCharacterPlayer* body)
	{ return FVector::Dist(body->GetCameraComponentWorldLocation(), body->GetActorLocation()); };
	EXPECT_GT(getCameraDistance(travellers[0].Own), 200) << "the camera stays behind";
	EXPECT_GT(GetRush(ann), 0);
	const auto isOnTheWay = [&]
	{ return travellers.ContainsByPredicate([](const FTraveller& traveller) { return IsInTube(traveller.Own); }); };
	float time = 0;
	double lean = 0;
	for (; time < 60 && isOnTheWay(); time += Frame)
	{
		Go(Frame / 2);
		lean = FMath::Max(lean, FMath::Abs(ann.GetController()->PlayerCameraManager->GetCameraRotation().Roll));
		for (FTraveller& traveller : travellers)
		{
			// Measures how far the body is from where its velocity should have taken it.
			const auto measure = [](const AQPCharacterPlayer* body, FVector& last, double& worst)
			{
				const FVector now = body->GetActorLocation();
				if (IsInTube(body))
				{
					worst = FMath::Max(worst, FVector::Dist(now, last + body->GetVelocity() * Frame));
				}
				last = now;
			};
			measure(traveller.Own, traveller.LastOwn, traveller.WorstOwn);
			measure(traveller.Seen, traveller.LastSeen, traveller.WorstSeen);
		}
	}
	EXPECT_GT(time, 3);
	EXPECT_GT(lean, 1) << "the camera leans in bends";
	Go(0.5f);
	for (const FTraveller& traveller : travellers)
	{
		EXPECT_LT(traveller.WorstOwn, 10) << "thrown about";
		EXPECT_LT(traveller.WorstSeen, 80) << "those behind a player are told less often";
		EXPECT_FALSE(IsInTube(traveller.OnServer));
		EXPECT_LT(traveller.OnServer->GetActorLocation().X, end.X - 100) << "on, out of the end";
		EXPECT_FALSE(traveller.OnServer->IsRagdolled());
	}
	Go(4);
	EXPECT_EQ(GetRush(ann), 0);
	for (const FTraveller& traveller : travellers)
	{
		EXPECT_LT(FVector::Dist(traveller.Own->GetActorLocation(), traveller.OnServer->GetActorLocation()), 5);
		EXPECT_TRUE(traveller.OnServer->GetActorEnableCollision());
		EXPECT_TRUE(traveller.Own->GetActorEnableCollision());
		EXPECT_LT(getCameraDistance(traveller.Own), 100);
		EXPECT_TRUE(traveller.OnServer->GetQPMovementComponent()->IsWalking());
	}
}

TEST_F(Tubes, PlayersChooseTheirExitAtForks)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	AQPPipeHyperStart* const entrance = Spawn<AQPPipeHyperStart>(TEXT("Build_TubeEntrance"), FVector(0, 0, 0));
	const AQPBuildablePipeHyper* const way = AddTube(entrance->GetConnection0(), {FVector::ZeroVector, FVector(4000, 0, 0)});
	AQPBuildablePipeHyperJunction* const fork = Spawn<AQPBuildablePipeHyperJunction>(
		TEXT("Build_TubeFork"), way->GetConnection1()->GetComponentLocation() + FVector(150, 0, 0));
	way->GetConnection1()->SetConnection(fork->GetConnection0());
	AddTube(fork->GetConnection1(), {FVector::ZeroVector, FVector(3000, 0, 0)});
	EXPECT_EQ(fork->GetConnection1(), fork->GetDefaultOutputConnection(fork->GetConnection0())) << "straight ahead";
	UQPPipeConnectionComponentBase* left = nullptr;
	fork->ForEachComponent<UQPPipeConnectionComponentBase>(
		false, [&](UQPPipeConnectionComponentBase* exit) { left = exit->GetName() == TEXT("Connection2") ? exit : left; });
	const AQPBuildablePipeHyper* const last = AddTube(left, {FVector::ZeroVector, FVector(0, -3000, 0)});
	Go(1);

	AQPCharacterPlayer* const annsBody = FindBodyOnServer(TEXT("Ann"));
	AQPCharacterPlayer* const bensBody = FindBodyOnServer(TEXT("Ben"));
	UseThing(Bench, ann, entrance);
	ExpectOnScreen(Bench, ann, TEXT("The tube has no power"));
	ASSERT_TRUE(annsBody->GetQPMovementComponent()->EnterPipeHyper(entrance));
	Go(1);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ann)->GetPendingHyperJunctionInfo().mJunction != nullptr; }));
	const FQPPendingHyperJunctionInfo next = GetBody(ann)->GetPendingHyperJunctionInfo();
	ASSERT_EQ(Bench.FindCopy(ann, fork), next.mJunction);
	EXPECT_EQ(3, next.mAvailableOutputConnections.Num());
	const int32 number = next.mAvailableOutputConnections.IndexOfByPredicate(
		[&](const FQPPipeHyperJunctionConnectionInfo& exit) { return exit.Connection == Bench.FindCopy(ann, left); });
	const FKey keys[] = {EKeys::One, EKeys::Two, EKeys::Three};
	ASSERT_TRUE(number >= 0 && number < 3);
	ExpectOnScreen(Bench, ann, TEXT("The tube divides. Press a number to choose: 1 leads to"));
	ann.GetScreen().Tap(keys[number]);
	ASSERT_TRUE(bensBody->GetQPMovementComponent()->EnterPipeHyper(entrance));
	Go(1);

	// A player who dies in the tube falls out there.
	ASSERT_TRUE(Bench.StepUntil([&] { return IsInTube(GetBody(ben)); }));
	bensBody->GetHealthComponent()->Kill();
	Go(1);
	EXPECT_FALSE(IsInTube(bensBody));
	EXPECT_TRUE(bensBody->GetActorEnableCollision());
	ASSERT_TRUE(Bench.StepUntil([&] { return !IsInTube(annsBody) && !IsInTube(GetBody(ann)); }, 30));
	EXPECT_FALSE(annsBody->GetQPMovementComponent()->EnterPipeHyperDirect(last->GetConnection1(), 1)) << "she has just come out";
	EXPECT_LT(annsBody->GetActorLocation().Y, -3000);
	EXPECT_LT(GetBody(ann)->GetActorLocation().Y, -3000);

	// A fork takes the player to the exit that was chosen last. Without a choice, it uses the default exit.
	AQPBuildablePipeHyperJunction* const second = Spawn<AQPBuildablePipeHyperJunction>(
		TEXT("Build_TubeFork"), last->GetConnection1()->GetComponentLocation() - FVector(0, 150, 0), FRotator(0, -90, 0));
	last->GetConnection1()->SetConnection(second->GetConnection0());
	const TArray<FQPPipeHyperJunctionConnectionInfo> exits = second->GetConnectionInfoList();
	for (int32 trip = 1; trip <= 3; ++trip)
	{
		const FQPPipeHyperJunctionConnectionInfo& exit = exits[trip];
		for (FQPPipeHyperJunctionConnectionInfo info : exits)
		{
			info.bDefaultRoute = info.Connection == exit.Connection;
			second->UpdateConnectionInfo(info);
		}
		// On the last trip, the player does not pass another fork before this one.
		UQPCharacterMovementComponent* const legs = annsBody->GetQPMovementComponent();
		ASSERT_TRUE(trip < 3 ? legs->EnterPipeHyper(entrance) : legs->EnterPipeHyperDirect(last->GetConnection0(), 1));
		ASSERT_TRUE(Bench.StepUntil([&] { return IsInTube(GetBody(ann)); }));
		ASSERT_TRUE(Bench.StepUntil([&] { return !IsInTube(annsBody); }, 30));
		const FVector place = annsBody->GetActorLocation();
		ASSERT_TRUE(Bench.StepUntil([&] { return !IsInTube(GetBody(ann)); }));
		// Does not check the distance, because on a bad connection the player has moved on by then.
		const FVector way = (place - exit.Connection->GetConnectorLocation()).GetSafeNormal();
		EXPECT_GT(way | exit.Connection->GetConnectorNormal(), 0.9) << way.ToString();
	}

	// Somebody dismantles the fork while Ann is on her way to it.
	ASSERT_TRUE(annsBody->GetQPMovementComponent()->EnterPipeHyper(entrance));
	ASSERT_TRUE(Bench.StepUntil(
		[&] { return ReadScreen(ann).Contains(TEXT("The tube divides. Press a number to choose: 1 leads to")); }));
	fork->Destroy();
	Go(0.2f);
	CollectGarbage();
	Go(0.2f);
	EXPECT_TRUE(IsInTube(GetBody(ann)));
	EXPECT_TRUE(Bench.StepUntil([&] { return !ReadScreen(ann).Contains(TEXT("The tube divides")); })) << ReadScreen(ann);
}

TEST_F(Tubes, LeadThroughFloorsAndBoostersWithPower)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPPipeHyperStart* const entrance = Spawn<AQPPipeHyperStart>(TEXT("Build_TubeEntrance"), FVector(0, 0, 0));
	const AQPBuildablePipeHyper* const first = AddTube(
		entrance->GetConnection0(), {FVector::ZeroVector, FVector(1000, 0, 0), FVector(2500, 0, 1300), FVector(3500, 0, 1300)});
	AQPBuildablePipeHyperBooster* const booster = Spawn<AQPBuildablePipeHyperBooster>(
		TEXT("Build_TubeBooster"), first->GetConnection1()->GetComponentLocation() + FVector(150, 0, 0));
	booster->GetConnection0()->SetConnection(first->GetConnection1());
	AQPBuildablePipeHyper* const descent = AddTube(booster->GetConnection1(),
		{FVector::ZeroVector, FVector(1500, 0, -200), FVector(2000, 0, -700), FVector(2000, 0, -1000)});
	const FTransform place(descent->GetConnection1()->GetComponentLocation() - FVector(0, 0, 50));
	AQPBuildablePassthroughPipeHyper* const hole = Bench.Server->SpawnActorDeferred<AQPBuildablePassthroughPipeHyper>(
		LoadSample<AActor>(TEXT("Pipes/Build_TubeHole")), place);
	hole->SetSnappedBuildingThickness_BeforeBeginPlay(100);
	hole->GetTopConnection()->SetConnection(descent->GetConnection1());
	hole->FinishSpawning(place);
	AddTube(
		hole->GetBottomConnection(), {FVector::ZeroVector, FVector(0, 0, -100), FVector(500, 0, -200), FVector(3000, 0, -200)});
	const AQPCharacterPlayer* const body = FindBodyOnServer(TEXT("Ann"));
	Go(1);

	ASSERT_TRUE(body->GetQPMovementComponent()->EnterPipeHyper(entrance));
	ASSERT_TRUE(Bench.StepUntil([&] { return !IsInTube(body) && !IsInTube(GetBody(ann)); }, 30));
	EXPECT_LT(body->GetActorLocation().X, 0) << "back to the entrance, since the booster has no power";

	Bench.Server->SpawnActor<AQPBuildableWire>()->Connect(entrance->FindComponentByClass<UQPPowerConnectionComponent>(),
		booster->FindComponentByClass<UQPPowerConnectionComponent>());
	entrance->GetPowerInfo()->SetBaseProduction(100);
	Go(4);
	ASSERT_TRUE(booster->IsProducing());
	ASSERT_TRUE(body->GetQPMovementComponent()->EnterPipeHyper(entrance));
	float slowest = TNumericLimits<float>::Max();
	float wanted = 0;
	ASSERT_TRUE(Bench.StepUntil(
		[&]
		{
			const bool isPast = body->GetActorLocation().X > 3900 && IsInTube(body);
			slowest = isPast ? FMath::Min(slowest, float(body->GetVelocity().Size())) : slowest;
			wanted = FMath::Max(wanted, booster->GetPowerInfo()->GetTargetConsumption());
			return !IsInTube(body) && !IsInTube(GetBody(ann));
		},
		30));
	EXPECT_GT(slowest, 800);
	EXPECT_EQ(20, wanted) << "while somebody was in it";
	EXPECT_EQ(2, booster->GetPowerInfo()->GetTargetConsumption());
	EXPECT_GT(body->GetActorLocation().X, 8500);
}

TEST_F(Tubes, PlayersAreNotTrappedBetweenUnpoweredBoosters)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	AQPPipeHyperStart* const entrance = Spawn<AQPPipeHyperStart>(TEXT("Build_TubeEntrance"), FVector(0, 0, 0));
	entrance->GetPowerInfo()->SetBaseProduction(100);
	const AQPBuildablePipeHyper* way = AddTube(entrance->GetConnection0(), {FVector::ZeroVector, FVector(1000, 0, 0)});
	for (int32 count = 0; count < 2; ++count)
	{
		AQPBuildablePipeHyperBooster* const booster = Spawn<AQPBuildablePipeHyperBooster>(
			TEXT("Build_TubeBooster"), way->GetConnection1()->GetComponentLocation() + FVector(150, 0, 0));
		booster->GetConnection0()->SetConnection(way->GetConnection1());
		way = AddTube(booster->GetConnection1(), {FVector::ZeroVector, FVector(6000, 0, 0)});
		Bench.Server->SpawnActor<AQPBuildableWire>()->Connect(entrance->FindComponentByClass<UQPPowerConnectionComponent>(),
			booster->FindComponentByClass<UQPPowerConnectionComponent>());
	}
	Go(4);
	const AQPCharacterPlayer* const body = FindBodyOnServer(TEXT("Ann"));
	ASSERT_TRUE(body->GetQPMovementComponent()->EnterPipeHyper(entrance));
	ASSERT_TRUE(Bench.StepUntil([&] { return body->GetActorLocation().X > 2500; }));
	entrance->GetPowerInfo()->SetBaseProduction(0);
	ASSERT_TRUE(Bench.StepUntil([&] { return !IsInTube(body) && !IsInTube(GetBody(ann)); }, 30));
	EXPECT_LT(body->GetActorLocation().X, 0) << "back to the entrance";
	entrance->GetPowerInfo()->SetBaseProduction(100);
	Go(1);
	LookAtThing(Bench, ann, entrance);
	ExpectOnScreen(Bench, ann, TEXT("has no power: the fuse has blown"));
}

TEST_F(Tubes, LetPlayersTurnAround)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPPipeHyperStart* const entrance = Spawn<AQPPipeHyperStart>(TEXT("Build_TubeEntrance"), FVector(0, 0, 0));
	AQPBuildablePipeHyper* const tube =
		AddTube(entrance->GetConnection0(), {FVector::ZeroVector, FVector(6000, 0, 0), FVector(12000, 0, 0)});
	const AQPCharacterPlayer* const body = FindBodyOnServer(TEXT("Ann"));
	body->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)
		->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_StunRod"))));
	const AQPEquipment* const tool = body->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS);
	EXPECT_TRUE(tool->IsEquipped());
	// During the tutorial, other keys are disabled.
	AQPTutorialIntroManager::Get(Bench.Server)->CompleteTutorial();
	ASSERT_TRUE(Bench.StepUntil([&] { return !GetController(ann)->IsInTutorialMode(); }));
	const auto opensInventory = [&]
	{
		ann.GetScreen().Tap(EKeys::Tab);
		Go(0.2f);
		return GetController(ann)->GetGameUI()->HasActiveInteractWidget();
	};
	ASSERT_TRUE(body->GetQPMovementComponent()->EnterPipeHyper(entrance));
	ASSERT_TRUE(Bench.StepUntil([&] { return body->GetActorLocation().X > 1500 && IsInTube(GetBody(ann)); }));
	EXPECT_FALSE(opensInventory());
	EXPECT_FALSE(tool->IsEquipped()) << "players in tubes hold no tools";
	GetController(ann)->SetControlRotation(FRotator::ZeroRotator);
	ann.GetScreen().Press(EKeys::S);
	EXPECT_TRUE(Bench.StepUntil([&] { return !IsInTube(body) && !IsInTube(GetBody(ann)); }, 20));
	ann.GetScreen().Release(EKeys::S);
	EXPECT_LT(body->GetActorLocation().X, 0) << "out where she came in";
	EXPECT_LT(GetBody(ann)->GetActorLocation().X, 0);
	EXPECT_TRUE(opensInventory());
	EXPECT_TRUE(tool->IsEquipped());

	// An entrance at the other end leads the other way.
	AQPPipeHyperStart* const back =
		Spawn<AQPPipeHyperStart>(TEXT("Build_TubeEntrance"), FVector(12000, 0, 0), FRotator(0, 180, 0));
	tube->GetConnection1()->SetConnection(back->GetConnection0());
	ASSERT_TRUE(body->GetQPMovementComponent()->EnterPipeHyper(back));
	Go(1);
	EXPECT_GT(body->GetActorLocation().X, 8000);
	EXPECT_TRUE(Bench.StepUntil([&] { return !IsInTube(body) && !IsInTube(GetBody(ann)); }, 20));
	EXPECT_LT(body->GetActorLocation().X, 0);

	// Somebody dismantles the tube around Ann.
	ASSERT_TRUE(body->GetQPMovementComponent()->EnterPipeHyper(back));
	Go(1);
	IQPDismantleInterface::Execute_Dismantle(tube);
	EXPECT_TRUE(Bench.StepUntil([&] { return !IsInTube(body) && !IsInTube(GetBody(ann)) && body->IsRagdolled(); }, 2));
}

TEST_F(TubesOfAHost, LetTheHostTravelVisiblyForClients)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	constexpr double End = 6000;
	AQPPipeHyperStart* const entrance = Spawn<AQPPipeHyperStart>(TEXT("Build_TubeEntrance"), FVector(0, 0, 0));
	AddTube(entrance->GetConnection0(), {FVector::ZeroVector, FVector(End, 0, 0)});
	AQPCharacterPlayer* const body = GetBody(Bench.Server);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, body) != nullptr; }));
	const AQPCharacterPlayer* const seen = Bench.FindCopy(ann, body);
	Bench.Server.GetScreen().Tap(EKeys::Q);
	ASSERT_TRUE(Bench.StepUntil([&] { return body->IsBuildGunEquipped(); }));
	ASSERT_TRUE(body->GetQPMovementComponent()->EnterPipeHyper(entrance));
	EXPECT_TRUE(Bench.StepUntil([&] { return IsInTube(seen) && !body->IsFirstPerson(); }, 2));
	EXPECT_FALSE(body->IsBuildGunEquipped());
	EXPECT_TRUE(Bench.StepUntil([&] { return !IsInTube(seen) && !IsInTube(body) && body->IsFirstPerson(); }, 20));
	EXPECT_GT(body->GetActorLocation().X, End);
}

TEST_F(Tubes, AreFasterDownhill)
{
	Join(TEXT("Ann"));
	const AQPCharacterPlayer* const body = FindBodyOnServer(TEXT("Ann"));
	double slower = 0;
	for (const double rise : {2000., 0., -2000.})
	{
		AQPPipeHyperStart* const entrance = Spawn<AQPPipeHyperStart>(TEXT("Build_TubeEntrance"), FVector(0, rise, 3000));
		AddTube(entrance->GetConnection0(), {FVector::ZeroVector, FVector(6000, 0, rise)});
		ASSERT_TRUE(body->GetQPMovementComponent()->EnterPipeHyper(entrance));
		Go(1.5f);
		EXPECT_GT(body->GetVelocity().Size(), 2 * slower) << rise;
		slower = body->GetVelocity().Size();
		body->GetQPMovementComponent()->PipeHyperForceExit(false);
	}

	// A player who enters at high speed keeps this speed.
	AQPPipeHyperStart* const entrance = Spawn<AQPPipeHyperStart>(TEXT("Build_TubeEntrance"), FVector(0, 5000, 3000));
	AddTube(entrance->GetConnection0(), {FVector::ZeroVector, FVector(6000, 0, 0)});
	body->GetCharacterMovement()->Velocity = FVector(5000, 0, 0);
	ASSERT_TRUE(body->GetQPMovementComponent()->EnterPipeHyper(entrance));
	Go(0.2f);
	EXPECT_GT(body->GetVelocity().Size(), 4000);
}

TEST_F(Tubes, UseTheSettingsOfTheCharacterOnEveryTrip)
{
	const FContentFolder content(TEXT("/Tubes/"));
	content.Write(TEXT("Fast.json"), R"({ "BP_Fast": {
		"parent": "/Game/Players/BP_Player", "components": { "CharMoveComp": { "mPipeData": { "mMinPipeSpeed": 900 } } }
	} })");
	const auto* const body = Bench.Server->SpawnActor<AQPCharacterPlayer>(
		LoadClass<AActor>(nullptr, TEXT("/Tubes/BP_Fast.BP_Fast_C")), FVector(0, 0, 200), FRotator::ZeroRotator);
	AQPPipeHyperStart* const entrance = Spawn<AQPPipeHyperStart>(TEXT("Build_TubeEntrance"), FVector(0, 2000, 0));
	AddTube(entrance->GetConnection0(), {FVector::ZeroVector, FVector(6000, 0, 0)});
	for (const int32 trip : {1, 2})
	{
		ASSERT_TRUE(body->GetQPMovementComponent()->EnterPipeHyper(entrance)) << trip;
		EXPECT_EQ(900, body->GetQPMovementComponent()->GetPipeMinSpeed()) << trip;
		body->GetQPMovementComponent()->PipeHyperForceExit(false);
	}
}

TEST_F(Tubes, LetPlayersContinueTheirTripAfterRejoining)
{
	constexpr double End = 12000;
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	AQPPipeHyperStart* const entrance = Spawn<AQPPipeHyperStart>(TEXT("Build_TubeEntrance"), FVector(0, 0, 0));
	const AQPBuildablePipeHyper* const tube =
		AddTube(entrance->GetConnection0(), {FVector::ZeroVector, FVector(End / 2, 0, 0), FVector(End, 0, 0)});
	AQPCharacterPlayer* body = FindBodyOnServer(TEXT("Ann"));
	ASSERT_TRUE(body->GetQPMovementComponent()->EnterPipeHyper(entrance));
	Go(3);
	Bench.RemoveClient(ann);
	ASSERT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Ann")); }, 200));
	double before = body->GetActorLocation().X;
	EXPECT_TRUE(IsInTube(body));
	EXPECT_LT(before, End / 2);
	Go(5);
	const AQPCharacterPlayer* const seen = Bench.FindCopy(ben, body);
	EXPECT_TRUE(IsInTube(seen));
	EXPECT_NEAR(0, FVector::Dist(seen->GetActorLocation(), body->GetActorLocation()), 5);
	Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Travellers"));
	WaitForBackgroundTasks();

	const auto comeBack = [&](bool isForward)
	{
		FNetMachine& again = Bench.StartClient(TEXT("?Name=Ann"));
		ASSERT_TRUE(Bench.StepUntil([&] { return FindOnServer(TEXT("Ann")) && FindBodyOnServer(TEXT("Ann")); }));
		body = FindBodyOnServer(TEXT("Ann"));
		const double start = Bench.Server->GetTimeSeconds();
		ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(again) && IsInTube(GetBody(again)); }));
		EXPECT_TRUE(IsInTube(body));
		// The body was crouched for the tube when the player took it over. It stands up with the first move.
		EXPECT_TRUE(Bench.StepUntil([&] { return !body->bIsCrouched && !GetBody(again)->bIsCrouched; }, 1));
		// On a bad connection, Ann travels some time before her client shows it.
		const double seconds = FMath::Max(Bench.Server->GetTimeSeconds() - start, 1.);
		EXPECT_LT(FMath::Abs(body->GetActorLocation().X - before), 2000 * seconds);
		ASSERT_TRUE(Bench.StepUntil([&] { return !IsInTube(GetBody(again)); }, 30));
		const double x = GetBody(again)->GetActorLocation().X;
		EXPECT_TRUE(isForward ? x > End : x < 0) << x;
		Go(1);
		EXPECT_FALSE(IsInTube(body));
		EXPECT_NEAR(0, FVector::Dist(body->GetActorLocation(), GetBody(again)->GetActorLocation()), 5);
		Bench.RemoveClient(again);
	};
	comeBack(true);

	// Ann leaves again, on the way back.
	FNetMachine& again = Join(TEXT("Ann"));
	ASSERT_TRUE(body->GetQPMovementComponent()->EnterPipeHyperDirect(tube->GetConnection1(), 1));
	Go(1);
	Bench.RemoveClient(again);
	ASSERT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Ann")); }, 200));
	ASSERT_TRUE(IsInTube(body));
	const double beforeSave = Exchange(before, body->GetActorLocation().X);
	comeBack(false);

	Bench.Server.Browse(TEXT("memory://FlatGround?listen?loadgame=Travellers"));
	before = beforeSave;
	comeBack(true);
}

TEST_F(Tubes, StartAtTheEntranceRightAfterLeavingAVehicle)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	AQPPipeHyperStart* const entrance = Spawn<AQPPipeHyperStart>(TEXT("Build_TubeEntrance"), FVector(0, 0, 0));
	AddTube(entrance->GetConnection0(), {FVector::ZeroVector, FVector(6000, 0, 0), FVector(12000, 0, 0)});
	AQPWheeledVehicle* const truck = Bench.Server->SpawnActor<AQPWheeledVehicle>(
		LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")), FVector(0, 2000, 100), FRotator::ZeroRotator);
	Bench.Network.SetConditions({.Delay = 0.15f});
	Go(5);
	AQPCharacterPlayer* const body = FindBodyOnServer(TEXT("Ann"));
	ASSERT_TRUE(truck->DriverEnter(body));
	Go(2);
	ASSERT_TRUE(truck->DriverLeave());
	// The server has not received a move since then.
	Go(0.15f);
	ASSERT_TRUE(body->GetQPMovementComponent()->EnterPipeHyper(entrance));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ann) && IsInTube(GetBody(ann)); }));
	EXPECT_LT(GetBody(ann)->GetActorLocation().X, 1000);
}

TEST_F(Tubes, KeepTheirShapeWhenASectionIsCutOut)
{
	AQPPipeHyperStart* const entrance = Spawn<AQPPipeHyperStart>(TEXT("Build_TubeEntrance"), FVector(0, 0, 0));
	AQPBuildablePipeHyper* const tube = AddTube(
		entrance->GetConnection0(), {FVector::ZeroVector, FVector(1500, 0, 0), FVector(3000, 0, 800), FVector(4000, 1000, 1500)});
	const AQPBuildablePipeHyper* const next = AddTube(tube->GetConnection1(), {FVector::ZeroVector, FVector(0, 2000, 0)});
	const float length = tube->GetLength();
	const auto getPlace = [](const AQPBuildablePipeBase* pipe, float offset)
	{
		FVector place;
		FVector direction;
		pipe->GetLocationAndDirectionAtOffset(offset, place, direction);
		return place;
	};
	TArray<FVector> course;
	for (int32 index = 0; index <= 20; ++index)
	{
		course.Add(getPlace(tube, length * float(index) / 20));
	}
	for (const float offset : {100.f, length - 100})
	{
		EXPECT_TRUE(AQPBuildablePipeBase::Splice(tube, offset, 300, nullptr).IsEmpty()) << "too near to its end";
	}
	EXPECT_EQ(entrance->GetConnection0(), tube->GetConnection0()->GetConnection());

	const TArray<AQPBuildablePipeBase*> parts = AQPBuildablePipeBase::Splice(tube, 2000, 300, nullptr);
	ASSERT_EQ(2, parts.Num());
	EXPECT_EQ(entrance->GetConnection0(), parts[0]->GetConnection0()->GetConnection());
	EXPECT_EQ(next->GetConnection0(), parts[1]->GetConnection1()->GetConnection());
	EXPECT_FALSE(parts[0]->GetConnection1()->IsConnected());
	EXPECT_NEAR(300,
		FVector::Dist(parts[0]->GetConnection1()->GetComponentLocation(), parts[1]->GetConnection0()->GetComponentLocation()), 5);
	for (int32 index = 0; index <= 20; ++index)
	{
		const float offset = length * float(index) / 20;
		if (FMath::Abs(offset - 2000) > 150)
		{
			const AQPBuildablePipeBase* const part = parts[offset > 2000];
			EXPECT_LT(FVector::Dist(course[index], getPlace(part, part->FindOffsetClosestToLocation(course[index]))), 25)
				<< offset;
		}
	}

	AQPBuildablePipeHyper* const small = AddTube(next->GetConnection1(), {FVector::ZeroVector, FVector(0, 550, 0)});
	int32 price = small->GetDismantleRefundReturnsMultiplier();
	for (const AQPBuildablePipeBase* const part : AQPBuildablePipeBase::Splice(small, 275, 300, nullptr))
	{
		price -= part->GetDismantleRefundReturnsMultiplier();
	}
	EXPECT_EQ(0, price) << "each part alone would be worth as much as the whole";
}

TEST_F(Tubes, OfOldSavesKeepTheirPlace)
{
	constexpr int32 LastTurned = 41;
	for (const int32 version : {LastTurned, LastTurned + 1})
	{
		const FTransform place(FRotator(0, 90, 0), FVector(100, 0, 0));
		AQPBuildablePipeHyper* const tube = Bench.Server->SpawnActorDeferred<AQPBuildablePipeHyper>(
			LoadSample<AQPBuildablePipeHyper>(TEXT("Pipes/Build_Tube")), place);
		const FVector course(1000, 0, 0);
		*tube->GetMutableSplinePointData() = {{FVector::ZeroVector, course, course}, {course, course, course}};
		IQPSaveInterface::Execute_PostLoadGame(tube, version, 0);
		tube->FinishSpawning(FTransform::Identity, true);
		EXPECT_EQ(version == LastTurned, tube->GetActorQuat().Equals(FQuat::Identity)) << version;
		EXPECT_LT(FVector::Dist(FVector(100, 1000, 0), tube->GetConnection1()->GetComponentLocation()), 1) << version;
	}
}
