#include "Components/BoxComponent.h"
#include "Components/BrushComponent.h"
#include "Components/CapsuleComponent.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/PhysicsVolume.h"
#include "GameFramework/ProjectileMovementComponent.h"
#include "PhysicsEngine/BodySetup.h"
#include "TestWorld.h"
#include "Walker.h"

#include <gtest/gtest.h>

namespace
{
	/** Flat ground at height 0, and everything that the test adds. */
	struct FGround
	{
		FTestWorld World;

		FGround() { AddBox(FVector(0, 0, -50), FVector(10000, 10000, 50)); }

		UBoxComponent* AddBox(const FVector& center, const FVector& extent, const FRotator& rotation = FRotator::ZeroRotator,
			EComponentMobility::Type mobility = EComponentMobility::Static)
		{
			AActor* const actor = World.Spawn<AActor>();
			UBoxComponent* const box = NewObject<UBoxComponent>(actor);
			box->InitBoxExtent(extent);
			box->SetCollisionProfileName(TEXT("BlockAll"));
			box->SetWorldLocationAndRotation(center, rotation);
			box->SetMobility(mobility);
			actor->SetRootComponent(box);
			box->RegisterComponent();
			return box;
		}
		/** Adds a ramp that begins at this X and rises toward X. */
		void AddRamp(double x, double degrees)
		{
			const FRotator slope(degrees, 0, 0);
			AddBox(FVector(x, 0, 0) + slope.RotateVector(FVector(2000, 0, -50)), FVector(2000, 1000, 50), slope);
		}
		void AddLake(double surface)
		{
			FActorSpawnParameters parameters;
			parameters.bDeferConstruction = true;
			const FVector center(0, 0, surface - 500);
			APhysicsVolume* const lake = World->SpawnActor<APhysicsVolume>(center, FRotator::ZeroRotator, parameters);
			UBodySetup* const setup = NewObject<UBodySetup>(lake);
			FKBoxElem& box = setup->AggGeom.BoxElems.AddDefaulted_GetRef();
			box.X = box.Y = 4000;
			box.Z = 1000;
			lake->GetBrushComponent()->BrushBodySetup = setup;
			lake->GetBrushComponent()->ReregisterComponent();
			lake->bWaterVolume = true;
			lake->FinishSpawning(FTransform(center));
		}
		AWalker* AddWalker(const FVector& feet = FVector::ZeroVector) { return World.Spawn<AWalker>(feet + FVector(0, 0, 90)); }
		void Move(AWalker* walker, const FVector& direction, float seconds, float deltaSeconds = 1.f / 60)
		{
			for (int32 frames = FMath::RoundToInt(seconds / deltaSeconds); frames > 0; --frames)
			{
				walker->AddMovementInput(direction);
				World.Step(deltaSeconds);
			}
		}
	};
}

TEST(Characters, WalkOverLowStepsAndGentleRamps)
{
	struct FCase
	{
		const char* Name;
		double Step;
		double Ramp;
		float WalkableAngle;
		bool Passes;
	};
	const FCase cases[] = {
		{"level ground", 0, 0, 44.7f, true},
		{"a step", 40, 0, 44.7f, true},
		{"a step too high", 50, 0, 44.7f, false},
		{"a ramp", 0, 30, 44.7f, true},
		{"a ramp of 45 degrees, for whoever may", 0, 45, 46, true},
		{"a ramp of 45 degrees, for others", 0, 45, 44.7f, false},
	};
	for (const FCase& test : cases)
	{
		for (const float delta : {1.f / 20, 1.f / 60, 1.f / 240})
		{
			SCOPED_TRACE(testing::Message() << test.Name << ", frames of " << delta);
			FGround ground;
			if (test.Step > 0)
			{
				ground.AddBox(FVector(1200, 0, test.Step / 2), FVector(1000, 500, test.Step / 2));
			}
			if (test.Ramp > 0)
			{
				ground.AddRamp(200, test.Ramp);
			}
			AWalker* const walker = ground.AddWalker();
			walker->GetCharacterMovement()->SetWalkableFloorAngle(test.WalkableAngle);
			ground.Move(walker, FVector(1, 0, 0), 1.5f, delta);

			const FVector place = walker->GetActorLocation();
			EXPECT_EQ(walker->GetCharacterMovement()->MovementMode, MOVE_Walking);
			EXPECT_EQ(walker->GetMovementBase() != nullptr, true);
			if (test.Passes)
			{
				// The horizontal speed stays the same everywhere.
				EXPECT_NEAR(place.X, 815, 20);
				EXPECT_NEAR(walker->GetVelocity().Size2D(), 600, 1);
				const double height = test.Step + (place.X - 200) * FMath::Tan(FMath::DegreesToRadians(test.Ramp));
				EXPECT_NEAR(walker->GetFeet(), height, 20);
			}
			else
			{
				EXPECT_LT(place.X, 201);
				EXPECT_LT(walker->GetFeet(), 3);
			}
		}
	}
}

TEST(Characters, FallJumpAndLandAlikeAtAnyFrameRate)
{
	for (const float delta : {1.f / 20, 1.f / 60, 1.f / 240})
	{
		SCOPED_TRACE(testing::Message() << "frames of " << delta);
		FGround ground;
		ground.AddBox(FVector(0, 0, 250), FVector(200, 200, 250));
		AWalker* const walker = ground.AddWalker(FVector(0, 0, 500));
		ground.Move(walker, FVector(1, 0, 0), 2.f, delta);
		// The character falls 5 m over the edge. Its speed can be read when it lands, and is zero afterwards.
		ASSERT_EQ(walker->LandingSpeeds.Num(), 1);
		EXPECT_NEAR(walker->LandingSpeeds[0], -FMath::Sqrt(2 * 980. * 500), 35);
		EXPECT_EQ(walker->GetVelocity().Z, 0);
		EXPECT_NEAR(walker->GetFeet(), 2, 0.5);

		walker->Jump();
		double highest = 0;
		ground.World.StepUntil(
			[&]
			{
				highest = FMath::Max(highest, walker->GetFeet());
				return walker->LandingSpeeds.Num() == 2;
			},
			2.f, delta);
		EXPECT_NEAR(highest, 2 + 420. * 420 / (2 * 980), 4);
		ASSERT_EQ(walker->LandingSpeeds.Num(), 2);
		EXPECT_NEAR(walker->LandingSpeeds[1], -420, 15);

		walker->LaunchCharacter(FVector(0, 0, 1000), false, true);
		EXPECT_TRUE(walker->GetCharacterMovement()->IsMovingOnGround());
		ground.World.Step(delta);
		EXPECT_TRUE(walker->GetCharacterMovement()->IsFalling());
		EXPECT_NEAR(walker->GetVelocity().Z, 1000 - 980 * delta, 1e-3);
	}
}

TEST(Characters, LandAtTheFootOfAWall)
{
	FGround ground;
	ground.AddBox(FVector(500, 0, 500), FVector(100, 5000, 500));
	// If the character touches the wall and this floor at the same time, it may hit either of them first.
	ground.AddBox(FVector(0, 0, 10), FVector(5000, 5000, 10));
	for (const double speedAlongIt : {0., 15., 200.})
	{
		SCOPED_TRACE(speedAlongIt);
		AWalker* const walker = ground.AddWalker(FVector(365, 0, 320));
		walker->GetCharacterMovement()->Velocity = FVector(0, speedAlongIt, 0);
		ground.Move(walker, FVector::ForwardVector, 1.5f);
		EXPECT_TRUE(walker->GetCharacterMovement()->IsWalking());
		ASSERT_EQ(walker->LandingSpeeds.Num(), 1);
		EXPECT_NEAR(walker->LandingSpeeds[0], -FMath::Sqrt(2 * 980. * 300), 25) << "it falls no longer than that";
		walker->Destroy();
	}
}

TEST(Characters, SeparateGentlyWhenTheyOverlap)
{
	for (const bool falls : {false, true})
	{
		FGround ground;
		const AWalker* const first = ground.AddWalker();
		ground.AddWalker(FVector(0, 70, 0));
		AWalker* const late = ground.AddWalker(FVector(1000, 0, 0));
		ground.Move(late, FVector::ZeroVector, 0.5f);
		// The shortest way out of the first character leads into the second one.
		SCOPED_TRACE(falls);
		late->SetActorLocation(first->GetActorLocation() + FVector(0, 0.1, falls ? 0 : 10));
		if (falls)
		{
			late->GetCharacterMovement()->SetMovementMode(MOVE_Falling);
		}
		ground.Move(late, FVector::ZeroVector, 3);
		EXPECT_TRUE(late->GetCharacterMovement()->IsWalking());
		EXPECT_NEAR(FVector::Dist2D(late->GetActorLocation(), first->GetActorLocation()), 70, 5);
		EXPECT_TRUE(late->LandingSpeeds.IsEmpty() || late->LandingSpeeds.Last() > -200);
	}
}

/** Players may build a belt that is a little too low over their own heads. */
TEST(Characters, GetOutFromUnderALowCeiling)
{
	for (const double yaw : {0., 90., 180., 270.})
	{
		SCOPED_TRACE(yaw);
		FGround ground;
		AWalker* const walker = ground.AddWalker();
		ground.Move(walker, FVector::ZeroVector, 0.2f);
		ground.AddBox(FVector(0, 0, 190), FVector(100, 100, 20), FRotator(1, 0, 1));
		ground.Move(walker, FRotator(0, yaw, 0).Vector(), 1);
		EXPECT_GT(walker->GetActorLocation().Size2D(), 200);
		EXPECT_NEAR(walker->GetFeet(), 2, 0.5);
	}
}

/** A fast belt may carry players up into this corner. */
TEST(Characters, WalkAlongTheLineWhereARampMeetsACeiling)
{
	FGround ground;
	ground.AddRamp(200, 30);
	ground.AddBox(FVector(600, 0, 350), FVector(500, 1000, 50));
	AWalker* const walker = ground.AddWalker();
	ground.Move(walker, FVector(1, 0, 0), 2);
	EXPECT_LT(walker->GetActorLocation().X, 500);
	ground.Move(walker, FVector(1, 1, 0), 1);
	EXPECT_GT(walker->GetActorLocation().Y, 200);
}

/** A blueprint may be placed over players. */
TEST(Characters, DoNotGetStuckBetweenTwoWalls)
{
	FGround ground;
	ground.AddBox(FVector(0, -125, 500), FVector(300, 100, 300));
	ground.AddBox(FVector(0, 85, 500), FVector(300, 100, 300), FRotator(0, 9, 5));
	AWalker* const walker = ground.AddWalker(FVector(0, 0, 400));
	ground.Move(walker, FVector(1, 0, 0), 3);
	EXPECT_NEAR(walker->GetFeet(), 2, 0.5);
}

/** Otherwise, the fall would kill them as soon as something lets them go. */
TEST(Characters, GainNoSpeedWhileTheyHangBetweenSteepSurfaces)
{
	FGround ground;
	ground.AddBox(FVector(-100, 0, 200), FVector(50, 500, 200));
	ground.AddBox(FVector(50, 100, 50), FVector(100, 100, 20), FRotator(-30, 40, 50));
	ground.AddBox(FVector(100, -50, 50), FVector(100, 100, 20), FRotator(-40, 150, -30));
	const AWalker* const walker = ground.AddWalker(FVector(0, 0, 410));
	ground.World.Step(1.f / 60, 240);
	EXPECT_TRUE(walker->GetCharacterMovement()->IsFalling());
	EXPECT_LT(walker->GetVelocity().Size(), 50);
}

TEST(Characters, StayCrouchedAsLongAsThereIsNoRoom)
{
	FGround ground;
	ground.AddBox(FVector(300, 0, 200), FVector(100, 500, 80));
	AWalker* const walker = ground.AddWalker();
	ground.Move(walker, FVector(1, 0, 0), 1);
	EXPECT_LT(walker->GetActorLocation().X, 200);

	walker->Crouch();
	ground.Move(walker, FVector(1, 0, 0), 0.5f);
	EXPECT_TRUE(walker->bIsCrouched);
	EXPECT_NEAR(walker->GetSimpleCollisionHalfHeight(), 40, 1e-3);
	EXPECT_NEAR(walker->GetFeet(), 2, 0.5);
	EXPECT_NEAR(walker->GetVelocity().X, 300, 1);

	walker->UnCrouch();
	ground.Move(walker, FVector(1, 0, 0), 0.2f);
	EXPECT_TRUE(walker->bIsCrouched);
	ground.Move(walker, FVector(1, 0, 0), 1);
	EXPECT_FALSE(walker->bIsCrouched);
	EXPECT_NEAR(walker->GetSimpleCollisionHalfHeight(), 88, 1e-3);
	EXPECT_NEAR(walker->GetFeet(), 2, 0.5);
}

TEST(Characters, StayAtTheSurfaceWhereverTheySwim)
{
	// A raft, and a floor as high as the characters' heads.
	for (const double bottom : {290., 320., 335.})
	{
		for (const float delta : {1.f / 20, 1.f / 60})
		{
			SCOPED_TRACE(testing::Message() << "something " << bottom << " high, frames of " << delta);
			FGround ground;
			ground.AddLake(300);
			ground.AddBox(FVector(700, 0, bottom + 150), FVector(400, 400, 150));
			AWalker* const walker = ground.AddWalker(FVector(0, 0, 150));
			walker->GetCharacterMovement()->Buoyancy = 1.3f;
			ground.Move(walker, FVector::ZeroVector, 5, delta);
			ground.Move(walker, FVector(1, 0.2, 0), 3, delta);
			EXPECT_GT(walker->GetActorLocation().X, 200);
			EXPECT_LT(walker->GetCharacterMovement()->ImmersionDepth(), 0.85f) << "with the head above water";
		}
	}
}

TEST(Characters, SwimOverStepsAndAreNotThrown)
{
	FGround ground;
	ground.AddLake(300);
	AWalker* const walker = ground.AddWalker(FVector(0, 0, 150));
	walker->GetCharacterMovement()->Buoyancy = 1.3f;
	ground.Move(walker, FVector::ZeroVector, 8);
	const double floating = walker->GetFeet();
	ground.AddBox(FVector(500, 0, (floating + 30) / 2), FVector(300, 400, (floating + 30) / 2));
	double highest = 0;
	for (int32 moves = 0; moves < 60; ++moves)
	{
		ground.Move(walker, FVector(1, 0, 0), 0.05f);
		highest = FMath::Max(highest, walker->GetFeet());
	}
	EXPECT_GT(walker->GetActorLocation().X, 300);
	EXPECT_LT(highest, floating + 50);
}

TEST(Characters, SwimInWaterAndWalkAshore)
{
	FGround ground;
	ground.AddLake(300);
	ground.AddRamp(500, 30);
	AWalker* const walker = ground.AddWalker(FVector(0, 0, 1000));
	UCharacterMovementComponent* const movement = walker->GetCharacterMovement();
	EXPECT_TRUE(ground.World.StepUntil([&] { return movement->IsSwimming(); }));
	EXPECT_TRUE(walker->LandingSpeeds.IsEmpty());

	// The character swims up to the surface, but not out of the water.
	ground.Move(walker, FVector(0, 0, 1), 3);
	const double floating = walker->GetActorLocation().Z;
	EXPECT_TRUE(movement->IsSwimming());
	EXPECT_NEAR(floating, 299, 2);
	EXPECT_NEAR(movement->ImmersionDepth(), 0.5, 0.02);

	ground.Move(walker, FVector(1, 0, 0), 7);
	EXPECT_TRUE(movement->IsWalking());
	EXPECT_GT(walker->GetFeet(), 300);

	// On other clients, a character swims only when the server says so.
	AWalker* const seen = ground.AddWalker(FVector(0, -300, 500));
	seen->SetRole(ROLE_SimulatedProxy);
	seen->GetCharacterMovement()->SetMovementMode(MOVE_Falling);
	ground.Move(seen, FVector::ZeroVector, 1);
	EXPECT_LT(seen->GetFeet(), 200);
	EXPECT_TRUE(seen->GetCharacterMovement()->IsFalling());

	// A character that cannot swim walks on the ground.
	AWalker* const diver = ground.AddWalker(FVector(0, 300, 0));
	diver->GetCharacterMovement()->MovementState.bCanSwim = false;
	diver->GetCharacterMovement()->SetMovementMode(MOVE_Falling);
	ground.Move(diver, FVector(1, 0, 0), 0.5f);
	EXPECT_TRUE(diver->GetCharacterMovement()->IsWalking());
}

TEST(Characters, StopAtWallsWhenFlyingExceptAsGhosts)
{
	FGround ground;
	ground.AddBox(FVector(600, 0, 500), FVector(50, 2000, 500));
	AWalker* const walker = ground.AddWalker();
	walker->ClientCheatFly();
	ground.Move(walker, FVector(1, 0, 1), 2);
	EXPECT_TRUE(walker->GetCharacterMovement()->IsFlying());
	EXPECT_NEAR(walker->GetActorLocation().X, 550 - 34, 1);
	// The character goes on along the wall.
	EXPECT_GT(walker->GetFeet(), 600);

	walker->ClientCheatGhost();
	ground.Move(walker, FVector(1, 0, 0), 1);
	EXPECT_GT(walker->GetActorLocation().X, 800);
	ground.World.Step();
	EXPECT_TRUE(walker->GetVelocity().IsZero());

	walker->ClientCheatWalk();
	EXPECT_TRUE(ground.World.StepUntil([&] { return walker->GetCharacterMovement()->IsWalking(); }));
}

TEST(Characters, MoveAndTurnWithPlatforms)
{
	FGround ground;
	UBoxComponent* const train =
		ground.AddBox(FVector(0, 0, 50), FVector(500, 200, 50), FRotator::ZeroRotator, EComponentMobility::Movable);
	AWalker* const walker = ground.AddWalker(FVector(100, 0, 100));
	ground.Move(walker, FVector::ZeroVector, 0.1f);
	EXPECT_EQ(walker->GetMovementBase(), train);
	const auto drive = [&](float seconds)
	{
		train->ComponentVelocity = FVector(1200, 0, 0);
		for (int32 frames = int32(seconds * 60); frames > 0; --frames)
		{
			train->AddWorldOffset(FVector(20, 0, 0));
			ground.World.Step(1.f / 60);
		}
	};
	drive(1);
	EXPECT_NEAR(walker->GetActorLocation().X, 1300, 1e-3);
	EXPECT_TRUE(walker->GetVelocity().IsZero());
	// A jump keeps the speed of the train until the character lands.
	walker->Jump();
	drive(1);
	EXPECT_EQ(walker->LandingSpeeds.Num(), 1);
	EXPECT_NEAR(walker->GetActorLocation().X, 2500, 30);
	EXPECT_LT(walker->GetVelocity().Size(), 10);

	const FRotator before = walker->GetActorRotation();
	train->AddWorldRotation(FRotator(0, 90, 0));
	ground.World.Step();
	EXPECT_NEAR(walker->GetActorRotation().Yaw - before.Yaw, 90, 1e-3);
	EXPECT_NEAR(walker->GetActorLocation().Y, 100, 30);

	train->GetOwner()->Destroy();
	ground.World.Step();
	EXPECT_TRUE(walker->GetCharacterMovement()->IsFalling());
}

TEST(Characters, DoNotLagBehindMovingPlatforms)
{
	// The raft moves by itself, and was created after the character.
	FGround ground;
	AWalker* const walker = ground.AddWalker(FVector(100, 0, 300));
	UBoxComponent* const raft =
		ground.AddBox(FVector(0, 0, 200), FVector(500, 200, 50), FRotator::ZeroRotator, EComponentMobility::Movable);
	UProjectileMovementComponent* const engine = NewObject<UProjectileMovementComponent>(raft->GetOwner());
	engine->ProjectileGravityScale = 0;
	engine->RegisterComponent();
	ASSERT_TRUE(ground.World.StepUntil([&] { return walker->GetMovementBase() == raft; }));
	ground.World.Step(1.f / 64, 10);
	engine->Velocity = FVector(0, 1500, 0);
	const FVector place = walker->GetActorLocation() - raft->GetComponentLocation();
	for (int32 frame = 0; frame < 10; ++frame)
	{
		ground.World.Step();
		EXPECT_TRUE((walker->GetActorLocation() - raft->GetComponentLocation()).Equals(place, 0.1)) << frame;
	}
	EXPECT_GT(raft->GetComponentLocation().Y, 200);
}

namespace
{
	/** A character on its player's client and on the server, with a simulated connection between them. */
	struct FPredicted
	{
		FGround ClientGround;
		FGround ServerGround;
		AWalker* Client = ClientGround.AddWalker();
		AWalker* Server = ServerGround.AddWalker();
		/** Number of frames that a message takes. */
		int32 Delay = 5;
		bool LosesMessages = false;

		FPredicted()
		{
			Client->SetRole(ROLE_AutonomousProxy);
			// On the server, only messages move the character.
			Server->GetCharacterMovement()->bRunPhysicsWithNoController = false;
			Server->GetCharacterMovement()->SetDefaultMovementMode();
			Client->Send = [this](TFunction<void(AWalker&)> message) { Post(*Server, MoveTemp(message)); };
			Server->Send = [this](TFunction<void(AWalker&)> message) { Post(*Client, MoveTemp(message)); };
		}
		void Post(AWalker& receiver, TFunction<void(AWalker&)> message)
		{
			if (!LosesMessages)
			{
				UnderWay.Add({Frame + Delay, &receiver, MoveTemp(message)});
			}
		}
		void Move(const FVector& direction, float seconds)
		{
			for (int32 frames = FMath::RoundToInt(seconds * 60); frames > 0; --frames)
			{
				++Frame;
				while (!UnderWay.IsEmpty() && UnderWay[0].Due <= Frame)
				{
					const FMessage message = UnderWay[0];
					UnderWay.RemoveAt(0);
					message.Run(*message.Receiver);
				}
				Client->AddMovementInput(direction);
				ClientGround.World.Step(1.f / 60);
				ServerGround.World.Step(1.f / 60);
			}
		}
		double GetDifference() const { return FVector::Dist(Client->GetActorLocation(), Server->GetActorLocation()); }

	private:
		struct FMessage
		{
			int32 Due;
			AWalker* Receiver;
			TFunction<void(AWalker&)> Run;
		};
		TArray<FMessage> UnderWay;
		int32 Frame = 0;
	};
}

TEST(PredictedMoves, MatchTheServerWithoutCorrections)
{
	FPredicted line;
	line.Move(FVector(1, 0, 0), 0.5f);
	EXPECT_GT(line.Client->GetActorLocation().X, 200);
	line.Client->Jump();
	line.Move(FVector(1, 0, 0), 0.4f);
	EXPECT_GT(line.Client->GetFeet(), 50);
	EXPECT_GT(line.Server->GetFeet(), 50);
	line.Client->Crouch();
	line.Move(FVector(0, 1, 0), 1);
	EXPECT_TRUE(line.Server->bIsCrouched);
	line.Client->UnCrouch();
	line.Move(FVector::ZeroVector, 1);
	EXPECT_EQ(line.Server->NumCorrections, 0);
	EXPECT_LT(line.GetDifference(), 0.1);
	// Confirmed moves are not kept.
	EXPECT_LE(line.Client->GetCharacterMovement()->GetPredictionData_Client()->SavedMoves.Num(), 4);

	// Lost messages have an effect only if the movement changed meanwhile.
	line.Move(FVector(1, 0, 0), 0.5f);
	line.LosesMessages = true;
	line.Move(FVector(1, 0, 0), 0.2f);
	line.LosesMessages = false;
	line.Move(FVector(1, 0, 0), 0.5f);
	line.Move(FVector::ZeroVector, 1);
	EXPECT_EQ(line.Server->NumCorrections, 0);
	EXPECT_LT(line.GetDifference(), 3);
}

TEST(PredictedMoves, AreReplayedAfterACorrection)
{
	FPredicted line;
	line.Move(FVector(1, 0, 0), 0.5f);
	// Only the server has this wall, and later the push.
	line.ServerGround.AddBox(FVector(600, 0, 100), FVector(50, 500, 100));
	line.Move(FVector(1, 0, 0), 1);
	EXPECT_GT(line.Server->NumCorrections, 0);
	EXPECT_NEAR(line.Server->GetActorLocation().X, 550 - 34, 0.1);
	// The client is ahead only by the delay of the connection.
	EXPECT_LT(line.Client->GetActorLocation().X, 550 + 600 * 12 / 60);
	line.Move(FVector(0, 1, 0), 0.5f);
	EXPECT_GT(line.Client->GetActorLocation().Y, line.Server->GetActorLocation().Y + 20);

	line.Server->LaunchCharacter(FVector(-300, 0, 600), true, true);
	line.Move(FVector::ZeroVector, 0.5f);
	EXPECT_TRUE(line.Client->GetCharacterMovement()->IsFalling());
	line.Move(FVector::ZeroVector, 1.5f);
	EXPECT_LT(line.GetDifference(), 3);
	const int32 corrections = line.Server->NumCorrections;
	line.Move(FVector(-1, 0, 0), 1);
	EXPECT_EQ(line.Server->NumCorrections, corrections);
}

TEST(PredictedMoves, GiveNobodyMoreSpeedThanTheServerAllows)
{
	FPredicted line;
	const auto cheat = [&](const FCharacterMove& move) { line.Server->GetCharacterMovement()->ServerMove({move}); };
	FCharacterMove move;
	const double nan = std::numeric_limits<double>::quiet_NaN();
	for (int32 step = 1; step <= 60; ++step)
	{
		// Claims ten seconds of client time within one second, with a hundred times the acceleration.
		move.TimeStamp = step / 6.;
		move.DeltaTime = 1.f / 6;
		move.Acceleration = FVector(200000, 0, 0);
		cheat(move);
		FCharacterMove broken = move;
		broken.TimeStamp += 0.01;
		broken.Acceleration.Y = nan;
		cheat(broken);
		broken = move;
		broken.TimeStamp = nan;
		cheat(broken);
		line.ServerGround.World.Step(1.f / 60);
	}
	const FVector place = line.Server->GetActorLocation();
	EXPECT_GT(place.X, 500);
	EXPECT_LT(place.X, 600 * 1.6);
	EXPECT_FALSE(place.ContainsNaN());
}
