#include "AkAudioDevice.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Components/CapsuleComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Content/ContentClassBuilder.h"
#include "Creatures/QPNoise.h"
#include "GameFramework/WorldSettings.h"
#include "HAL/IConsoleManager.h"
#include "HAL/PlatformProcess.h"
#include "Math/RandomStream.h"
#include "MovingPlayers.h"
#include "Perception/AISense_Hearing.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"

// Movement of players on their own client, on the server and on the clients of others

using MovingPlayers = FMovingPlayersTest;

TEST_F(MovingPlayers, AreTheSameOnServerAndClient)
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

TEST_F(MovingPlayers, SprintingWorksOnlyForward)
{
	UQPCharacterMovementComponent* const own = Own->GetQPMovementComponent();
	own->SetWantsToSprintAndHoldSprint(true, false, true);
	Go(1, FVector::BackwardVector);
	EXPECT_NEAR(OnServer->GetVelocity().Size(), 600, 1);
	Own->Crouch();
	Go(0.2f, FVector::BackwardVector);
	EXPECT_FALSE(OnServer->IsSliding()) << "too slow for that";
	Own->UnCrouch();
	Go(1, FRotator(0, 40, 0).Vector());
	EXPECT_NEAR(OnServer->GetVelocity().Size(), 900, 1);
	Go(0.5f, FVector::ZeroVector);
	EXPECT_FALSE(own->GetWantsToSprint()) << "it lets go by itself";

	// An altered client sprints in any direction.
	const FProperty* const direction = own->GetClass()->FindPropertyByName(TEXT("mSprintMinDotResult"));
	*direction->ContainerPtrToValuePtr<float>(own) = -2.f;
	own->SetWantsToSprintAndHoldSprint(true, true, false);
	Go(1, FVector::BackwardVector);
	EXPECT_LT(OnServer->GetVelocity().Size(), 601);
}

TEST_F(MovingPlayers, AreNotFasterWithAManipulatedClientClock)
{
	const FVector before = OnServer->GetActorLocation();
	for (int32 frame = 0; frame < 240; ++frame)
	{
		// An altered client, whose time runs three times as fast
		for (int32 extra = 0; extra < 2; ++extra)
		{
			Own->AddMovementInput(FVector::ForwardVector);
			Ann->Step(Frame);
		}
		Go(Frame / 2);
	}
	EXPECT_LT(FVector::Dist2D(OnServer->GetActorLocation(), before), 600 * 5);
}

TEST_F(MovingPlayers, CannotFloodTheServerWithShortMoves)
{
	constexpr int32 MovesPerCall = 24;
	constexpr int32 NumCalls = 400;
	const UCharacterMovementComponent& own = *Own->GetCharacterMovement();
	FCharacterMove move;
	move.TimeStamp = own.GetPredictionData_Client()->CurrentTimeStamp;
	move.MovementMode = own.PackNetworkMovementMode();
	move.Place = own.GetPlace();
	int32 numSimulated = 0;
	Bench.CountCalls(Bench.Server, TEXT("ClientAckMove"), numSimulated);
	for (int32 call = 0; call < NumCalls; ++call)
	{
		TArray<FCharacterMove> moves;
		for (int32 index = 0; index < MovesPerCall; ++index)
		{
			move.TimeStamp += 1e-9;
			moves.Add(move);
		}
		Own->ServerMove(moves);
	}
	Bench.Settle(4);
	EXPECT_GT(numSimulated, 10);
	EXPECT_LT(numSimulated, NumCalls / 2);
}

TEST_F(MovingPlayers, AreNotFasterWithEachHop)
{
	Own->GetQPMovementComponent()->SetWantsToSprintAndHoldSprint(true, true, false);
	Go(1);
	Own->Crouch();
	for (int32 hop = 0; hop < 12; ++hop)
	{
		// Touches the ground for one to three frames between two hops.
		Go(Frame * (hop % 3 + 0.5f));
		Own->Jump();
		Go(Frame / 2);
		EXPECT_LT(Own->GetVelocity().Size2D(), 1.3 * 1.2 * 900 + 1);
		Own->StopJumping();
		while (Own->GetCharacterMovement()->IsFalling())
		{
			Go(Frame / 2);
		}
	}
}

TEST_F(MovingPlayers, SlideDownhillOnly)
{
	const FRotator slope(10, 0, 0);
	Build([&](AActor* actor)
		{ AddBox(actor, FVector(500, 0, 0) + slope.RotateVector(FVector(4000, 0, -50)), FVector(4000, 500, 50), slope); });
	Own->GetQPMovementComponent()->SetWantsToSprintAndHoldSprint(true, true, false);
	Go(3);
	ASSERT_GT(OnServer->GetActorLocation().Z, 300);
	Own->Crouch();
	Go(0.5f);
	EXPECT_FALSE(OnServer->IsSliding());
	Own->UnCrouch();
	Own->GetController()->SetControlRotation(FRotator(0, 180, 0));
	Go(1, FVector::BackwardVector);
	Own->Crouch();
	Go(0.5f, FVector::BackwardVector);
	EXPECT_TRUE(OnServer->IsSliding());
	Own->UnCrouch();
	Go(0.2f, FVector::BackwardVector);
	EXPECT_FALSE(OnServer->IsSliding()) << "sliding ends when the key is released";
	EXPECT_EQ(Corrections, 0);
}

TEST_F(MovingPlayers, NeedFewCorrectionsBehindAnotherPlayer)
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

TEST_F(MovingPlayers, StandingPlayersSendFewUpdates)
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

TEST_F(MovingPlayers, NeedFewCorrectionsDespiteLag)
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
	// Each disagreement causes corrections until the client has received the first one.
	EXPECT_LT(Corrections, 3 * 8);
	Go(0.5f, FVector::ZeroVector);
	EXPECT_LT(FVector::Dist(OnServer->GetActorLocation(), Own->GetActorLocation()), 3);
}

TEST_F(MovingPlayers, ServerAndClientAgreeAfterRandomInput)
{
	BuildLadder(FVector(600, 0, 0));
	Build(
		[](AActor* actor)
		{
			AddBox(actor, FVector(-300, 300, 60), FVector(100, 100, 60));
			AddBox(actor, FVector(0, -500, 180), FVector(200, 200, 50));
			AddBox(actor, FVector(-900, 0, -50), FVector(400, 400, 80), FRotator(15, 0, 0));
		});
	UQPCharacterMovementComponent* const own = Own->GetQPMovementComponent();
	for (int32 seed = 1; seed <= 4; ++seed)
	{
		SCOPED_TRACE(seed);
		FRandomStream random(seed);
		Bench.Network.SetConditions({.Delay = 0.05f + 0.1f * random.FRand(), .Jitter = 0.02f, .Loss = 0.05f});
		FVector direction = FVector::ForwardVector;
		for (int32 action = 0; action < 20; ++action)
		{
			switch (random.RandHelper(5))
			{
			case 0:
				direction = FRotator(0, random.RandHelper(8) * 45, 0).Vector();
				Own->GetController()->SetControlRotation(direction.Rotation());
				break;
			case 1:
				own->SetWantsToSprintAndHoldSprint(!own->GetWantsToSprint(), true, false);
				break;
			case 2:
				own->bWantsToCrouch ? Own->UnCrouch() : Own->Crouch();
				break;
			case 3:
				Own->bPressedJump ? Own->StopJumping() : Own->Jump();
				break;
			default:
				direction *= -1;
			}
			Go(0.05f + 0.5f * random.FRand(), direction);
		}
		Own->StopJumping();
		Go(2, FVector::ZeroVector);
		for (const AQPCharacterPlayer* const copy : {Own, Seen})
		{
			EXPECT_LT(FVector::Dist(copy->GetActorLocation(), OnServer->GetActorLocation()), 3.1);
			EXPECT_EQ(copy->GetCharacterMovement()->PackNetworkMovementMode(),
				OnServer->GetCharacterMovement()->PackNetworkMovementMode());
			EXPECT_EQ(copy->GetCapsuleComponent()->GetScaledCapsuleHalfHeight(),
				OnServer->GetCapsuleComponent()->GetScaledCapsuleHalfHeight());
			EXPECT_NEAR(copy->GetMesh3P()->GetComponentLocation().Z, OnServer->GetMesh3P()->GetComponentLocation().Z, 3.1);
		}
	}
	EXPECT_LT(Corrections, 8);
}

TEST_F(MovingPlayers, StayInSyncDespiteQuickTurnsAndLag)
{
	struct FCase
	{
		FLineConditions Line;
		int32 FramesBetweenTurns;
		/** Time without any packets, in seconds. */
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

TEST_F(MovingPlayers, StallsDoNotPullPlayersBack)
{
	Bench.Network.SetConditions({.Delay = 0.04f});
	Own->GetQPMovementComponent()->SetWantsToSprintAndHoldSprint(true, true, false);
	for (const bool isServer : {true, false})
	{
		for (const float stall : {0.2f, 1.f, 2.f})
		{
			SCOPED_TRACE(testing::Message() << (isServer ? "server, " : "client, ") << stall);
			double furthest = Own->GetActorLocation().X;
			const auto step = [&](FNetMachine& machine, float seconds)
			{
				Own->AddMovementInput(FVector::ForwardVector);
				machine.Step(seconds);
				EXPECT_GT(Own->GetActorLocation().X, furthest - 20);
				furthest = FMath::Max(furthest, Own->GetActorLocation().X);
			};
			Go(0.5f);
			furthest = Own->GetActorLocation().X;
			for (int32 frame = int32(stall * 60); frame > 0; --frame)
			{
				Bench.Network.Advance(Frame);
				step(isServer ? *Ann : Bench.Server, Frame);
			}
			// The game continues where it stopped, because no frame is longer than half a second.
			step(isServer ? Bench.Server : *Ann, FMath::Min(stall, 0.5f));
			for (int32 frame = 0; frame < 30; ++frame)
			{
				Go(Frame / 2);
				EXPECT_GT(Own->GetActorLocation().X, furthest - 20);
				furthest = FMath::Max(furthest, Own->GetActorLocation().X);
			}
			EXPECT_LT(Gap(), 100);
		}
	}
	EXPECT_EQ(Corrections, 0);
}

TEST_F(MovingPlayers, AreNotPulledBackIfTheirMovesWaitAfterAStall)
{
	TakeBody(FContentClassBuilder(TEXT("/Game/Test/BP_Jumper"), TEXT("/Game/Players/BP_Player.BP_Player_C"))
				 .Override(TEXT("PlayJumpEffects"),
					 [](const AQPCharacterPlayer* self, bool) { FPlatformProcess::Sleep(self->HasAuthority() ? 0.3f : 0.f); })
				 .Load());
	IConsoleVariable& evenFrames = *IConsoleManager::Get().FindConsoleVariable(TEXT("net.EvenFrames"));
	evenFrames.Set(true);
	Go(1);
	Corrections = 0;
	// The server stalls for two seconds. After the jump, it has no time left for Ann, so it reads her other moves in the next frame.
	for (int32 frame = 0; frame < 120; ++frame)
	{
		Bench.Network.Advance(Frame);
		Own->AddMovementInput(FVector::ForwardVector);
		frame == 60 ? Own->Jump() : Own->StopJumping();
		Ann->Step(Frame);
	}
	Bench.Server.Step(0.5f);
	Go(1);
	evenFrames.Set(false);
	EXPECT_EQ(Corrections, 0);
}

TEST_F(MovingPlayers, ContinueThroughLongFrames)
{
	struct FCase
	{
		const char* Name;
		float Dilation;
		int32 ServerFrames;
		int32 ClientFrames;
		/** Push to the side that only the server applies. */
		double Push;
	};
	for (const FCase& item : {FCase{"answers come in a bunch, a correction before those that agree", 1, 24, 1, 30},
			 FCase{"a fast game on a slow client", 4, 1, 12, 0}, FCase{"a fast game on a slow server", 4, 18, 1, 0},
			 FCase{"a fast game, slow everywhere", 4, 18, 18, 0}})
	{
		SCOPED_TRACE(item.Name);
		Bench.Network.SetConditions({.Delay = 0.075f});
		Bench.Server->GetWorldSettings()->SetTimeDilation(item.Dilation);
		Bench.Step(32);
		Corrections = 0;
		double furthest = Own->GetActorLocation().X;
		int32 frame = 0;
		const auto pass = [&](int32 frames, const FVector& direction)
		{
			for (const int32 until = frame + frames; frame < until;)
			{
				++frame;
				Bench.Network.Advance(Frame);
				if (frame % item.ServerFrames == 0)
				{
					Bench.Server.Step(item.ServerFrames * Frame);
				}
				if (frame % item.ClientFrames == 0)
				{
					Own->AddMovementInput(direction);
					Ann->Step(item.ClientFrames * Frame);
				}
				ASSERT_GT(Own->GetActorLocation().X, furthest - 20) << frame;
				furthest = FMath::Max(furthest, Own->GetActorLocation().X);
			}
		};
		Own->Jump();
		pass(72, FVector::ForwardVector);
		Own->StopJumping();
		OnServer->AddActorWorldOffset(FVector(0, item.Push, 0));
		pass(108, FVector::ForwardVector);
		pass(108, FVector::ZeroVector);
		EXPECT_LT(Gap(), 3.1);
		EXPECT_EQ(Corrections > 0, item.Push > 0);
	}
}

TEST_F(MovingPlayers, JumpingPlayersStayOnMovingPlatforms)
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

TEST_F(MovingPlayers, StopSlidingWhenThePlayerDisconnects)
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

TEST_F(MovingPlayers, CrouchingMovesCameraAndBodySmoothly)
{
	const auto getEyes = [this] { return Own->GetCameraComponentWorldLocation().Z; };
	double last = getEyes();
	const auto getFeet = [this] { return Seen->GetMesh3P()->GetComponentLocation().Z; };
	// Ben's client may receive the new location before the new height.
	Bench.Network.SetConditions({.Delay = 0.03f, .Loss = 0.2f});
	const auto go = [&](float seconds)
	{
		for (float time = 0; time < seconds; time += Frame)
		{
			Go(Frame / 2);
			EXPECT_NEAR(getEyes(), last, 16);
			last = getEyes();
			EXPECT_NEAR(getFeet(), 2, 2) << "its feet are on the ground";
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
	EXPECT_TRUE(GoUntil([&] { return FMath::IsNearlyEqual(getFeet(), 2., 2.); }));

	go(0.5f);
	Own->Crouch();
	go(0.6f);
	EXPECT_TRUE(Own->IsSliding()) << "the second slide is as long as the first";
}

TEST_F(MovingPlayers, TriggerSlideAndJumpEventsOnEachMachine)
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
	// With lost packets, other players may miss a short slide and the effects of a jump.
	Bench.Network.SetConditions({});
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

TEST_F(MovingPlayers, PlayABumpSoundAtSomeWalls)
{
	const auto runInto = [&](const TCHAR* wall)
	{
		UClass* const type = LoadSample<AActor>(TEXT("Building"), wall);
		FRuntimeBuildableInstanceData record;
		record.BuiltWithRecipe = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
		record.Transform.SetLocation(OnServer->GetActorLocation() * FVector(1, 1, 0) + FVector(600, 0, 0));
		AQPLightweightBuildableSubsystem::Get(Bench.Server.GetWorld())->AddFromBuildableInstanceData(type, record);
		FAkAudioDevice::Get()->ClearRecords();
		Go(2);
		int32 count = 0;
		for (const FAkRecord& sound : FAkAudioDevice::Get()->GetRecords())
		{
			count += sound.Name == TEXT("Sound_Bonk");
		}
		EXPECT_LT(Own->GetActorLocation().X, record.Transform.GetLocation().X);
		OnServer->SetActorLocation(OnServer->GetActorLocation() + FVector(300, 0, 0));
		Go(0.5f, FVector::ZeroVector);
		return count;
	};
	EXPECT_EQ(runInto(TEXT("Build_HallWall")), 0);
	EXPECT_EQ(runInto(TEXT("Build_GlassWall")), 1) << "not again for a while";
}
