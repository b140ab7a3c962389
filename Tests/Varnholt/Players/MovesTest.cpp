#include "AkAudioDevice.h"
#include "Buildables/QPLadderComponent.h"
#include "Character/QPCharacterAnimInstance.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Components/SplineComponent.h"
#include "Content/ContentClassBuilder.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "ContentBench.h"
#include "Equipment/QPParachute.h"
#include "Creatures/QPNoise.h"
#include "Engine/StaticMesh.h"
#include "Framework/QPGameInstance.h"
#include "GameFramework/GameStateBase.h"
#include "GameFramework/PlayerState.h"
#include "Modules/ModuleManager.h"
#include "NetBench.h"
#include "Perception/AISense_Hearing.h"
#include "Player/QPPlayerController.h"
#include "ProxmeshInstanceData.h"
#include "ProxmeshManager.h"

#include <gtest/gtest.h>

// How players move, on their own machine, on the server and for those who watch.

namespace
{
	class Moves : public testing::Test
	{
	protected:
		static constexpr float Frame = 1.f / 60;
		static constexpr double LadderHeight = 600;

		static void SetUpTestSuite() { FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt")); }

		void SetUp() override
		{
			Ann = &Bench.AddClient(TEXT("?Name=Ann"));
			Ben = &Bench.AddClient(TEXT("?Name=Ben"));
			const auto hasBody = [](const FNetMachine& client)
			{
				const AQPPlayerController* const controller = Cast<AQPPlayerController>(client.GetController());
				return controller && controller->GetPawn() && !controller->IsRespawning();
			};
			ASSERT_TRUE(Bench.StepUntil([&] { return hasBody(*Ann) && hasBody(*Ben); }));
			Own = Ann->GetController()->GetPawn<AQPCharacterPlayer>();
			for (APlayerState* const player : Bench.Server->GetGameState()->PlayerArray)
			{
				OnServer = player->GetPlayerName() == TEXT("Ann") ? player->GetPawn<AQPCharacterPlayer>() : OnServer;
			}
			ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(*Ben, OnServer); }));
			Seen = Bench.FindCopy(*Ben, OnServer);
			Bench.Step(32);
			Bench.CountCalls(Bench.Server, TEXT("ClientAdjustPosition"), Corrections);
		}

		/** Ann goes on in another body, beside the first. */
		void TakeBody(UClass* type)
		{
			AController* const controller = OnServer->GetController();
			OnServer = Bench.Server->SpawnActor<AQPCharacterPlayer>(type, FVector(0, 1000, 100), FRotator::ZeroRotator);
			controller->Possess(OnServer);
			ASSERT_TRUE(Bench.StepUntil([&]
				{ return Bench.FindCopy(*Ben, OnServer) && Ann->GetController()->GetPawn() == Bench.FindCopy(*Ann, OnServer); }));
			Own = Bench.FindCopy(*Ann, OnServer);
			Seen = Bench.FindCopy(*Ben, OnServer);
		}
		/** The same thing on every machine. */
		template <typename Function>
		void Build(Function&& build)
		{
			for (UWorld* const world : {Bench.Server.GetWorld(), Ann->GetWorld(), Ben->GetWorld()})
			{
				AActor* const actor = world->SpawnActor<AActor>();
				build(actor);
			}
		}
		static void AddBox(AActor* actor, const FVector& place, const FVector& extent)
		{
			UBoxComponent* const box = NewObject<UBoxComponent>(actor);
			box->InitBoxExtent(extent);
			box->SetCollisionProfileName(TEXT("BlockAll"));
			box->SetWorldLocation(place);
			box->RegisterComponent();
		}

		/** On a block, with its foot at that place. */
		void BuildLadder(const FVector& place)
		{
			Build(
				[&place](AActor* actor)
				{
					AddBox(actor, FVector(place.X + 1000, place.Y, LadderHeight / 2), FVector(980, 500, LadderHeight / 2));
					UQPLadderComponent* const ladder = NewObject<UQPLadderComponent>(actor);
					ladder->InitBoxExtent(FVector(20, 50, LadderHeight / 2));
					ladder->SetWorldLocation(FVector(place.X, place.Y, LadderHeight / 2));
					ladder->RegisterComponent();
				});
		}
		void Go(float seconds, const FVector& direction = FVector::ForwardVector)
		{
			for (float time = 0; time < seconds; time += Frame)
			{
				Own->AddMovementInput(direction);
				Bench.Step(1, Frame);
			}
		}
		/** How far the two machines disagree. */
		double Gap() const { return FVector::Dist(Own->GetActorLocation(), OnServer->GetActorLocation()); }

		FNetBench Bench{{.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()}};
		FNetMachine* Ann = nullptr;
		FNetMachine* Ben = nullptr;
		AQPCharacterPlayer* Own = nullptr;
		AQPCharacterPlayer* OnServer = nullptr;
		AQPCharacterPlayer* Seen = nullptr;
		int32 Corrections = 0;
	};
}

TEST_F(Moves, AreTheSameOnBothMachines)
{
	Bench.Network.SetConditions({.Delay = 0.05f});
	UQPCharacterMovementComponent* const own = Own->GetQPMovementComponent();
	UQPCharacterMovementComponent* const onServer = OnServer->GetQPMovementComponent();
	own->SetWantsToSprintAndHoldSprint(true, true, false);
	Go(1);
	EXPECT_NEAR(OnServer->GetVelocity().X, 900, 1);
	Own->Crouch();
	Go(0.5f);
	EXPECT_TRUE(OnServer->IsSliding() && Seen->IsSliding());
	EXPECT_LT(OnServer->GetCapsuleComponent()->GetScaledCapsuleHalfHeight(), onServer->GetCrouchedHalfHeight());
	const double slide = Own->GetVelocity().X;
	Own->Jump();
	Go(Frame);
	EXPECT_NEAR(Own->GetVelocity().X, slide * 1.3, 1);
	EXPECT_GT(Own->GetVelocity().Z, 1.4 * own->JumpZVelocity);
	Own->UnCrouch();
	Go(2);
	EXPECT_TRUE(onServer->IsWalking());

	BuildLadder(Own->GetActorLocation() + FVector(500, 0, 0));
	Go(1);
	EXPECT_TRUE(onServer->IsClimbingOnLadder() && Seen->GetQPMovementComponent()->IsClimbingOnLadder());
	EXPECT_NEAR(OnServer->GetVelocity().Z, 500, 1);
	Go(0.5f, FVector::RightVector);
	EXPECT_NEAR(OnServer->GetVelocity().Z, 0, 1) << "nobody climbs sideways";
	Go(2);
	EXPECT_EQ(Corrections, 0);
	Go(1, FVector::ZeroVector);
	EXPECT_TRUE(onServer->IsWalking());
	EXPECT_GT(OnServer->GetActorLocation().Z, LadderHeight);
	EXPECT_LT(FVector::Dist(OnServer->GetActorLocation(), Own->GetActorLocation()), 1);
	EXPECT_LT(FVector::Dist(OnServer->GetActorLocation(), Seen->GetActorLocation()), 1);
}

TEST_F(Moves, AreSeldomSetRightBehindSomebody)
{
	Bench.Network.SetConditions({.Delay = 0.05f});
	AQPCharacterPlayer* const ahead = Ben->GetController()->GetPawn<AQPCharacterPlayer>();
	AQPCharacterPlayer* aheadOnServer = nullptr;
	for (APlayerState* const player : Bench.Server->GetGameState()->PlayerArray)
	{
		aheadOnServer = player->GetPlayerName() == TEXT("Ben") ? player->GetPawn<AQPCharacterPlayer>() : aheadOnServer;
	}
	OnServer->SetActorLocation(FVector(0, 3000, 98));
	aheadOnServer->SetActorLocation(FVector(110, 3000, 98));
	Go(1, FVector::ZeroVector);
	Corrections = 0;
	double worst = 0;
	double jolt = 0;
	FVector last = Own->GetActorLocation();
	for (int32 frame = 0; frame < 240; ++frame)
	{
		ahead->AddMovementInput(FVector::ForwardVector);
		Go(Frame);
		worst = FMath::Max(worst, Gap());
		jolt = FMath::Max(jolt, -(Own->GetActorLocation() - last).X);
		last = Own->GetActorLocation();
	}
	EXPECT_LT(Corrections, 60);
	EXPECT_LT(worst, 100);
	EXPECT_LT(jolt, 1) << "steps stay even";
}

TEST_F(Moves, AreFewWhileAPlayerStandsStill)
{
	int32 moves = 0;
	int32 views = 0;
	Bench.CountCalls(*Ann, TEXT("ServerMove"), moves);
	Go(5, FVector::ZeroVector);
	EXPECT_NEAR(moves, 50, 2);
	Bench.CountCalls(*Ann, TEXT("ServerUpdateCamera"), views);
	Go(5, FVector::ZeroVector);
	EXPECT_NEAR(views, 25, 2);
}

TEST_F(Moves, SufferLittleFromABadLine)
{
	Bench.Network.SetConditions({.Delay = 0.05f, .Jitter = 0.03f, .Loss = 0.1f});
	Own->GetQPMovementComponent()->SetWantsToSprintAndHoldSprint(true, true, false);
	for (int32 round = 0; round < 8; ++round)
	{
		const FVector direction = FRotator(0, round * 150, 0).Vector();
		Go(0.3f, direction);
		Own->Crouch();
		Go(0.2f, direction);
		Own->Jump();
		Go(0.3f, direction);
		Own->UnCrouch();
		Go(0.4f, direction);
	}
	// Each disagreement is answered for as long as the answer travels
	EXPECT_LT(Corrections, 3 * 8);
	Go(0.5f, FVector::ZeroVector);
	EXPECT_LT(FVector::Dist(OnServer->GetActorLocation(), Own->GetActorLocation()), 3);
}

TEST_F(Moves, KeepUpWithHaste)
{
	struct FCase
	{
		FLineConditions Line;
		int32 FramesBetweenTurns;
		/** How long nothing comes through. */
		float Hang;
	};
	for (const FCase& item : {FCase{{.Delay = 0.15f, .Loss = 0.02f}, 4, 0.f}, FCase{{.Delay = 0.05f, .Loss = 0.02f}, 8, 1.5f},
			 FCase{{.Delay = 0.1f, .Loss = 0.05f}, 12, 0.8f}})
	{
		constexpr int32 hangsFrom = 60;
		const int32 hangsUntil = hangsFrom + int32(item.Hang * 60);
		const int32 agreesFrom = item.Hang > 0 ? hangsUntil + 90 : 0;
		for (int32 frame = 0; frame < agreesFrom + 180; ++frame)
		{
			const bool hangs = frame >= hangsFrom && frame < hangsUntil;
			Bench.Network.SetConditions(hangs ? FLineConditions{.Loss = 1} : item.Line);
			const int32 turn = frame / item.FramesBetweenTurns;
			Own->AddMovementInput(FRotator(0, turn * 90, 0).Vector());
			turn % 4 == 0 ? Own->Jump() : Own->StopJumping();
			Bench.Step(1, Frame);
			if (frame < hangsFrom || frame >= agreesFrom)
			{
				ASSERT_LT(Gap(), 200) << frame;
			}
		}
		Own->StopJumping();
		Go(1, FVector::ZeroVector);
		EXPECT_LT(Gap(), 1);
	}
}

TEST_F(Moves, AreNotPulledBackByAServerThatStalls)
{
	Bench.Network.SetConditions({.Delay = 0.04f});
	Own->GetQPMovementComponent()->SetWantsToSprintAndHoldSprint(true, true, false);
	for (const float stall : {0.2f, 2.f})
	{
		Go(0.5f);
		for (int32 frame = int32(stall * 60); frame > 0; --frame)
		{
			const double before = Own->GetActorLocation().X;
			Bench.Network.Advance(Frame);
			Own->AddMovementInput(FVector::ForwardVector);
			Ann->Step(Frame);
			EXPECT_GT(Own->GetActorLocation().X, before);
		}
		// The game of a server goes on where it was, while its players are further.
		Bench.Server.Step(FMath::Min(stall, 0.5f));
		for (int32 frame = 0; frame < 30; ++frame)
		{
			const double before = Own->GetActorLocation().X;
			Go(Frame / 2);
			EXPECT_GT(Own->GetActorLocation().X, before - 20) << stall;
		}
		EXPECT_LT(Gap(), 100) << stall;
	}
	EXPECT_EQ(Corrections, 0);
}

TEST_F(Moves, StayAboardWhileJumping)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Ferry.json"), R"({
		"Ferry": {
			"parent": "Actor",
			"components": { "Deck": { "class": "BoxComponent", "BoxExtent": { "X": 1000, "Y": 1000, "Z": 50 } } },
			"bReplicates": true,
			"bReplicateMovement": true,
			"bAlwaysRelevant": true
		}
	})");
	AActor* const ferry = Bench.Server->SpawnActor<AActor>(
		LoadClass<AActor>(nullptr, TEXT("/Test/Ferry.Ferry_C")), FVector(0, 8000, 500), FRotator::ZeroRotator);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(*Ann, ferry) && Bench.FindCopy(*Ben, ferry); }));
	const AActor* const ownFerry = Bench.FindCopy(*Ann, ferry);
	const AActor* const seenFerry = Bench.FindCopy(*Ben, ferry);
	for (const AActor* const copy : {static_cast<const AActor*>(ferry), ownFerry, seenFerry})
	{
		Cast<UBoxComponent>(copy->GetRootComponent())->SetCollisionProfileName(TEXT("BlockAll"));
	}
	OnServer->SetActorLocation(FVector(0, 8000, 660));
	Bench.Step(32);
	for (const double speed : {1000., 3300.})
	{
		Bench.Network.SetConditions({.Delay = 0.08f, .Jitter = 0.01f, .Loss = 0.01f});
		ferry->GetRootComponent()->ComponentVelocity = FVector(speed, 0, 0);
		const auto sail = [&](int32 frames, TFunctionRef<void()> look)
		{
			for (; frames > 0; --frames)
			{
				ferry->SetActorLocation(ferry->GetActorLocation() + FVector(speed, 0, 0) * Frame);
				Bench.Step(1, Frame);
				look();
			}
		};
		const auto getPlace = [&] { return Own->GetActorLocation() - ownFerry->GetActorLocation(); };
		const auto getSeenPlace = [&] { return Seen->GetActorLocation() - seenFerry->GetActorLocation(); };
		sail(60, [] {});
		const FVector place = getPlace();
		Corrections = 0;
		Own->Jump();
		double highest = 0, shift = 0, seenShift = 0;
		sail(100,
			[&]
			{
				highest = FMath::Max(highest, getPlace().Z - place.Z);
				shift = FMath::Max(shift, FMath::Abs(getPlace().X - place.X));
				seenShift = FMath::Max(seenShift, FMath::Abs(getSeenPlace().X - place.X));
			});
		Own->StopJumping();
		EXPECT_GT(highest, 50);
		EXPECT_LT(shift, 20) << speed;
		EXPECT_LT(seenShift, 20) << speed;
		EXPECT_LT(Corrections, 3) << speed;
	}
}

TEST_F(Moves, EndWithThePlayer)
{
	for (const bool leaves : {false, true})
	{
		Own->GetQPMovementComponent()->SetWantsToSprintAndHoldSprint(true, true, false);
		Go(1);
		Own->Crouch();
		Go(0.3f);
		EXPECT_TRUE(OnServer->IsSliding());
		leaves ? OnServer->GetController()->UnPossess() : Bench.Network.SetConditions({.Loss = 1});
		Bench.Step(leaves ? 2 : 128);
		EXPECT_FALSE(OnServer->IsSliding());
		Bench.Network.SetConditions({});
		Own->UnCrouch();
		Bench.Step(32);
	}
}

TEST_F(Moves, LowerAndRaiseTheEyesWithoutAJolt)
{
	const auto getEyes = [this] { return Own->GetCameraComponentWorldLocation().Z; };
	double last = getEyes();
	const auto go = [&](float seconds)
	{
		for (float time = 0; time < seconds; time += Frame)
		{
			Go(Frame / 2);
			EXPECT_NEAR(getEyes(), last, 16);
			last = getEyes();
		}
	};
	Own->GetQPMovementComponent()->SetWantsToSprintAndHoldSprint(true, true, false);
	go(1);
	EXPECT_NEAR(last, 160, 3);
	Own->Crouch();
	go(0.6f);
	EXPECT_TRUE(Own->IsSliding());
	EXPECT_NEAR(last, 48, 3);
	go(3);
	EXPECT_FALSE(Own->IsSliding());
	EXPECT_NEAR(last, 96, 3);
	Own->UnCrouch();
	go(0.5f);
	EXPECT_NEAR(last, 160, 3);
}

TEST_F(Moves, FollowABelt)
{
	UClass* const type = FContentClassBuilder(TEXT("/Game/Test/BP_Belt"), AQPBuildableConveyorBelt::StaticClass())
							 .Value(TEXT("mSpeed"), TEXT("120"))
							 .Load();
	const FTransform place(FVector(OnServer->GetActorLocation().X - 50, OnServer->GetActorLocation().Y, -14));
	AQPBuildableConveyorBelt* const belt = Bench.Server.GetWorld()->SpawnActorDeferred<AQPBuildableConveyorBelt>(type, place);
	const FVector tangent(1100, 0, 0);
	*belt->GetMutableSplinePointData() = {{FVector::ZeroVector, tangent, tangent}, {tangent, tangent, tangent}};
	belt->FinishSpawning(place);
	Bench.Network.SetConditions({.Delay = 0.05f});
	Go(0.5f, FVector::ZeroVector);
	Corrections = 0; // the belt had to get there first
	Go(0.5f, FVector::ZeroVector);
	EXPECT_NEAR(Own->GetVelocity().X, 120, 1);
	EXPECT_NEAR(OnServer->GetVelocity().X, 120, 1);
	EXPECT_NEAR(Own->GetQPMovementComponent()->GetBaseVelocity().X, 0, 1);
	// Whoever is carried sees their own arms at rest, and others see them glide by.
	const auto getShownSpeed = [](const USkeletalMeshComponent* body)
	{ return CastChecked<UQPCharacterAnimInstance>(body->GetAnimInstance())->GetVelocity().X; };
	EXPECT_NEAR(getShownSpeed(Own->GetMesh1P()), 0, 1);
	EXPECT_NEAR(getShownSpeed(Seen->GetMesh3P()), 120, 1);
	Go(1, FVector::ForwardVector);
	EXPECT_NEAR(Own->GetVelocity().X, 720, 1);
	Go(1, FVector::ForwardVector);
	EXPECT_NEAR(Own->GetVelocity().X, 600, 1);
	EXPECT_EQ(Corrections, 0);
}

TEST_F(Moves, EndAFlightOnTheGround)
{
	Bench.Network.SetConditions({.Delay = 0.05f});
	UQPCharacterMovementComponent* const own = Own->GetQPMovementComponent();
	OnServer->ClientCheatFly();
	Go(0.5f, FVector::ZeroVector);
	own->SetIsPressingJump(true);
	Go(0.5f, FVector::ZeroVector);
	own->SetIsPressingJump(false);
	Go(0.5f, FVector::ZeroVector);
	EXPECT_GT(OnServer->GetActorLocation().Z, 1000);
	EXPECT_TRUE(OnServer->GetVelocity().IsZero());
	own->bWantsToCrouch = true;
	Go(1, FVector::ZeroVector);
	own->bWantsToCrouch = false;
	Go(0.5f, FVector::ZeroVector);
	EXPECT_TRUE(own->IsWalking());
	EXPECT_TRUE(OnServer->GetQPMovementComponent()->IsWalking());
	EXPECT_LT(FVector::Dist(OnServer->GetActorLocation(), Own->GetActorLocation()), 1);
}

TEST_F(Moves, ForbidJumpsAndTakeCollisionAwayInATube)
{
	AQPPlayerController* const controller = Own->GetQPPlayerController();
	const auto canJump = [this]
	{
		Own->Jump();
		const bool isPressed = Own->bPressedJump;
		Own->StopJumping();
		return isPressed;
	};
	Bench.Network.SetConditions({.Delay = 0.2f});
	Own->GetQPMovementComponent()->SetMovementMode(MOVE_Custom, uint8(ECustomMovementMode::CMM_PipeHyper));
	EXPECT_FALSE(canJump());
	EXPECT_TRUE(controller->GetDisabledInputGate().mBuildGun);
	EXPECT_TRUE(Own->GetActorEnableCollision());
	Bench.Step();
	EXPECT_FALSE(Own->GetActorEnableCollision());
	Own->GetQPMovementComponent()->SetMovementMode(MOVE_Walking);
	Bench.Step();
	EXPECT_TRUE(Own->GetActorEnableCollision());
	EXPECT_TRUE(canJump());
	EXPECT_FALSE(controller->GetDisabledInputGate().mBuildGun);
}

TEST_F(Moves, TellContentOnEachMachine)
{
	TArray<FString> heard;
	const auto hear = [&heard](const TCHAR* what)
	{
		return [&heard, what](AQPCharacterPlayer* self)
		{
			const ENetMode machine = self->GetWorld()->GetNetMode();
			heard.AddUnique(FString(what) + (machine != NM_Client             ? TEXT(" server")
												: self->IsLocallyControlled() ? TEXT(" own")
																			  : TEXT(" seen")));
		};
	};
	const FString noise = FContentClassBuilder(TEXT("/Game/Test/Noise_Slide"), UQPNoise::StaticClass()).Declare();
	UClass* const type = FContentClassBuilder(TEXT("/Game/Test/BP_Mover"), TEXT("/Game/Players/BP_Player.BP_Player_C"))
							 .Value(TEXT("mSlideNoise"), *noise)
							 .Override(TEXT("OnSlideStartLocal"), hear(TEXT("start local")))
							 .Override(TEXT("OnSlideStartSimulated"), hear(TEXT("start simulated")))
							 .Override(TEXT("OnSlideEndLocal"), hear(TEXT("end local")))
							 .Override(TEXT("OnSlideEndSimulated"), hear(TEXT("end simulated")))
							 .Override(TEXT("PlayJumpEffects"), [heard = hear(TEXT("boost"))](AQPCharacterPlayer* self,
																	bool isBoost) { isBoost ? heard(self) : void(); })
							 .Load();
	TakeBody(type);
	Own->GetQPMovementComponent()->SetWantsToSprintAndHoldSprint(true, true, false);
	Go(1);
	Own->Crouch();
	Go(0.3f);
	Own->Jump();
	Go(0.5f);
	const TArray<FAINoiseReport>& noises = UAISense_Hearing::GetReports();
	EXPECT_TRUE(!noises.IsEmpty() && noises.Last().Instigator == OnServer && noises.Last().Tag == TEXT("Noise_Slide_C"));
	heard.Sort();
	EXPECT_EQ(FString::Join(heard, TEXT(", ")),
		TEXT("boost own, boost seen, boost server, end local own, end simulated seen, ")
			TEXT("end simulated server, start local own, start simulated seen, start simulated server"));
}

TEST_F(Moves, SlowAFastFallWithAParachute)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Parachute.json"), R"({
		"Equip_Parachute": {
			"parent": "QPParachute",
			"components": { "Root": { "class": "SceneComponent" } },
			"mParachuteSettings": "Parachute_Light"
		},
		"Parachute_Light": { "type": "QPParachuteSettings", "mTerminalVelocityMultiplier": 0.1 }
	})");
	OnServer->EquipEquipment(
		OnServer->SpawnEquipment(LoadClass<AQPEquipment>(nullptr, TEXT("/Test/Equip_Parachute.Equip_Parachute_C")), OnServer));
	const auto isOpen = [](const AQPCharacterPlayer* body)
	{
		return body->GetQPMovementComponent()->IsParachuting() &&
			   Cast<AQPParachute>(body->GetActiveEquipments().Last())->IsDeployed();
	};
	Own->GetQPMovementComponent()->SetIsPressingJump(true);
	OnServer->SetActorLocation(OnServer->GetActorLocation() + FVector(0, 0, 3000));
	Go(1.2f);
	EXPECT_TRUE(Own->GetCharacterMovement()->IsFalling()) << "not fast enough";
	Bench.Network.SetConditions({.Delay = 0.05f, .Jitter = 0.01f, .Loss = 0.05f});
	Corrections = 0;
	Go(0.8f);
	EXPECT_TRUE(isOpen(Own) && isOpen(OnServer) && isOpen(Seen));
	Own->GetQPMovementComponent()->SetIsPressingJump(false);
	Go(1);
	EXPECT_GT(OnServer->GetVelocity().Z, -800);
	EXPECT_GT(OnServer->GetVelocity().X, 900);
	Go(3, FVector::ZeroVector);
	EXPECT_TRUE(Own->GetCharacterMovement()->IsWalking() && OnServer->GetCharacterMovement()->IsWalking());
	EXPECT_FALSE(isOpen(Seen));
	EXPECT_EQ(OnServer->GetHealthPercentage(), 1);
	EXPECT_LT(FVector::Dist(OnServer->GetActorLocation(), Own->GetActorLocation()), 3);
	EXPECT_LT(Corrections, 8);
}

TEST_F(Moves, LeadOverLowWallsAndUpOntoHigherOnes)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Climber.json"), R"({
		"Climber": {
			"parent": "/Game/Players/BP_Player.BP_Player_C",
			"components": { "CharMoveComp": { "mEnableVaultPrototype": true } }
		}
	})");
	TakeBody(LoadClass<AQPCharacterPlayer>(nullptr, TEXT("/Test/Climber.Climber_C")));
	Bench.Network.SetConditions({.Delay = 0.05f});
	struct FCase
	{
		double Wall;
		/** Past the wall's face, after the second jump. */
		double Way;
		bool IsOnTop;
	};
	double place = 1500;
	for (const FCase& item : {FCase{125, 1650, false}, FCase{170, 360, true}, FCase{260, -55, false}})
	{
		const double halfWidth = item.IsOnTop ? 5000 : 20;
		Build([&](AActor* actor)
			{ AddBox(actor, FVector(place + halfWidth, 1000, item.Wall / 2), FVector(halfWidth, 800, item.Wall / 2)); });
		OnServer->SetActorLocation(FVector(place - 400, 1000, 100));
		Go(0.4f);
		Own->Jump();
		Go(0.1f);
		Own->Jump();
		Go(1.5f);
		EXPECT_NEAR(OnServer->GetActorLocation().X - place, item.Way, 50) << item.Wall;
		EXPECT_NEAR(OnServer->GetActorLocation().Z, 98 + (item.IsOnTop ? item.Wall : 0), 1) << item.Wall;
		EXPECT_LT(FVector::Dist(OnServer->GetActorLocation(), Own->GetActorLocation()), 50) << item.Wall;
		place += 15000;
	}
}

TEST_F(Moves, HurtTheNoseAtSomeBuildings)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Noses.json"), R"({
		"Nose": {
			"parent": "/Game/Players/BP_Player.BP_Player_C",
			"mBonkClasses": ["HardWall"],
			"mBonkSound": "Sound_Bonk"
		},
		"Sound_Bonk": { "type": "AkAudioEvent", "MaximumDuration": 1, "MaxAttenuationRadius": 1000 },
		"HardWall": { "parent": "QPBuildable" },
		"SoftWall": { "parent": "QPBuildable" }
	})");
	TakeBody(LoadClass<AQPCharacterPlayer>(nullptr, TEXT("/Test/Nose.Nose_C")));
	const auto countBonks = []
	{
		int32 count = 0;
		for (const FAkRecord& record : FAkAudioDevice::Get()->GetRecords())
		{
			count += record.Name == TEXT("Sound_Bonk");
		}
		return count;
	};
	const auto runInto = [&](const TCHAR* wall)
	{
		FAkAudioDevice::Get()->ClearRecords();
		const FVector place = Own->GetActorLocation() + FVector(400, 0, 0);
		AActor* const building = Ann->GetWorld()->SpawnActor<AActor>(
			LoadClass<AActor>(nullptr, *FString::Printf(TEXT("/Test/%s.%s_C"), wall, wall)), place, FRotator::ZeroRotator);
		FInstanceData data;
		data.Mesh = LoadObject<UStaticMesh>(nullptr, TEXT("/Game/Meshes/Mesh_Cube.Mesh_Cube"));
		FInstanceHandle* handle = nullptr;
		AProxmeshManager::SetInstanceFromDataStatic(
			building, FTransform(FQuat::Identity, place, FVector(1, 10, 10)), data, handle, false);
		Go(1.5f);
		building->Destroy();
	};
	runInto(TEXT("SoftWall"));
	EXPECT_EQ(countBonks(), 0);
	runInto(TEXT("HardWall"));
	EXPECT_EQ(countBonks(), 1) << "not again for a while";
}
