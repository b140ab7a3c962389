#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Character/QPCharacterAnimInstance.h"
#include "Components/SkeletalMeshComponent.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Decor/QPBuildableLadder.h"
#include "Equipment/QPParachute.h"
#include "Inventory/QPInventoryComponent.h"
#include "MovingPlayers.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "UObject/Property.h"

// Movement that does not depend on the player's feet: on belts, in the air, at edges and in tubes

using MovingPlayers = FMovingPlayersTest;

TEST_F(MovingPlayers, BeltsCarryPlayers)
{
	// The belt bends and rises, and there is a wall behind its end.
	constexpr double wall = 1900;
	const FVector rise(1500, 200, 200);
	const FTransform place(FVector(0, 1000, 0));
	AQPBuildableConveyorBelt* const belt =
		Bench.Server->SpawnActorDeferred<AQPBuildableConveyorBelt>(LoadSample<AActor>(TEXT("Conveyors/Build_FastBelt")), place);
	const FVector tangent(rise.X, 0, rise.Z);
	*belt->GetMutableSplinePointData() = {{FVector::ZeroVector, tangent, tangent}, {rise, tangent, tangent}};
	belt->FinishSpawning(place);
	Build([&](AActor* actor) { AddBox(actor, FVector(wall + 50, 1000, 300), FVector(50, 1000, 300)); });
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(*Ann, belt) && Bench.FindCopy(*Ben, belt); }));
	Bench.Network.SetConditions({});
	OnServer->SetActorLocation(FVector(100, 1000, 150));
	Bench.Step(8);

	Bench.Network.SetConditions({.Delay = 0.15f, .Loss = 0.05f});
	Corrections = 0;
	Go(0.9f, FVector::ZeroVector);
	// On a belt, the player's own arms look as if at rest. Other players see the body move.
	const auto getShownSpeed = [](const USkeletalMeshComponent* body)
	{ return CastChecked<UQPCharacterAnimInstance>(body->GetAnimInstance())->GetVelocity().Size2D(); };
	EXPECT_NEAR(Own->GetQPMovementComponent()->GetBaseVelocity().Size(), 0, 1);
	EXPECT_NEAR(getShownSpeed(Own->GetMesh1P()), 0, 1);
	for (const AQPCharacterPlayer* const copy : {Own, OnServer, Seen})
	{
		EXPECT_NEAR(copy->GetVelocity().Size2D(), 780 * rise.Size2D() / rise.Size(), 5);
	}
	EXPECT_NEAR(getShownSpeed(Seen->GetMesh3P()), 773, 5);
	// A player who runs along the belt is faster by the running speed.
	Go(0.4f, belt->GetActorForwardVector());
	EXPECT_NEAR(Own->GetVelocity().Size2D(), 780 + 600, 15);

	Go(3, FVector::ZeroVector);
	EXPECT_EQ(Corrections, 0);
	for (const AQPCharacterPlayer* const copy : {Own, OnServer, Seen})
	{
		EXPECT_NEAR(copy->GetActorLocation().X, wall - 55, 1);
		EXPECT_NEAR(copy->GetActorLocation().Z, 98, 1);
		EXPECT_LT(FVector::Dist(copy->GetActorLocation(), OnServer->GetActorLocation()), 1);
	}
}

TEST_F(MovingPlayers, PlayersCanClimbOntoAndOffLadders)
{
	BuildLadder(FVector(500, 0, 0));
	const UQPCharacterMovementComponent* const onServer = OnServer->GetQPMovementComponent();
	const auto look = [&](double yaw) { Own->GetController()->SetControlRotation(FRotator(0, yaw, 0)); };
	look(30);
	Go(1);
	EXPECT_TRUE(onServer->IsWalking()) << "nobody climbs what they do not look at";
	look(0);
	Go(0.5f);
	ASSERT_TRUE(onServer->IsClimbingOnLadder());
	Go(0.2f, FVector::ZeroVector);
	const FVector place = OnServer->GetActorLocation();
	Own->Jump();
	Go(0.2f);
	EXPECT_NEAR(OnServer->GetVelocity().X, -300, 25) << "whatever the keys say";
	EXPECT_GT(OnServer->GetActorLocation().Z, place.Z);
	Go(1, FVector::ZeroVector);

	// From the first ladder to the second, up to the roof, and back down over its edge
	Go(1.4f);
	Go(0.5f, FVector::ZeroVector);
	EXPECT_GT(OnServer->GetActorLocation().Z, 500);
	EXPECT_TRUE(Seen->GetQPMovementComponent()->IsClimbingOnLadder());
	EXPECT_TRUE(Bench.StepUntil([&] { return FVector::Dist(Seen->GetActorLocation(), OnServer->GetActorLocation()) < 1; }));
	Go(1.9f);
	ASSERT_GT(OnServer->GetActorLocation().Z, LadderHeight);
	EXPECT_TRUE(GoUntil([&] { return onServer->IsClimbingOnLadder(); }, FVector::BackwardVector));
	EXPECT_TRUE(GoUntil([&] { return OnServer->GetActorLocation().Z < 180; }, FVector::BackwardVector));
	EXPECT_TRUE(onServer->IsClimbingOnLadder()) << "nobody falls from the second ladder past the first";
	EXPECT_NEAR(OnServer->GetVelocity().Z, -500, 1) << "players climb down as fast as up";
	EXPECT_TRUE(GoUntil([&] { return onServer->IsWalking(); }, FVector::BackwardVector));
	EXPECT_NEAR(OnServer->GetActorLocation().Z, 98, 1);

	// A player who turns around and walks away lets go of the ladder.
	ASSERT_TRUE(GoUntil([&] { return onServer->IsClimbingOnLadder(); }));
	Go(0.5f);
	ASSERT_TRUE(onServer->IsClimbingOnLadder());
	look(180);
	EXPECT_TRUE(GoUntil([&] { return !onServer->IsClimbingOnLadder(); }, FVector::BackwardVector, 0.5f));
	EXPECT_EQ(Corrections, 0);
}

TEST_F(MovingPlayers, JumpingOffALadderWithoutSpeedLetsGo)
{
	BuildLadder(FVector(500, 0, 0));
	const FProperty* const speed =
		UQPCharacterMovementComponent::StaticClass()->FindPropertyByName(TEXT("mJumpOffLadderVelocity"));
	for (UQPCharacterMovementComponent* const movement : {Own->GetQPMovementComponent(), OnServer->GetQPMovementComponent()})
	{
		*speed->ContainerPtrToValuePtr<float>(movement) = 0;
	}
	ASSERT_TRUE(GoUntil([&] { return OnServer->GetActorLocation().Z > 300; }));
	Own->Jump();
	Go(0.2f, FVector::ZeroVector);
	EXPECT_FALSE(OnServer->GetQPMovementComponent()->IsClimbingOnLadder());
}

TEST_F(MovingPlayers, LaddersCanBeClimbedOnBothSides)
{
	for (const double yaw : {0., 180.})
	{
		const FTransform place(FRotator(0, yaw, 0), OnServer->GetActorLocation() * FVector(1, 1, 0) + FVector(300, 0, 0));
		AQPBuildableLadder* const ladder =
			Bench.Server->SpawnActorDeferred<AQPBuildableLadder>(LoadSample<AActor>(TEXT("Building/Build_Ladder")), place);
		ladder->SetNumSegments(5, true);
		ladder->FinishSpawning(place);
		ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(*Ann, ladder); }));
		EXPECT_TRUE(GoUntil([&] { return OnServer->GetQPMovementComponent()->IsClimbingOnLadder(); })) << yaw;
		ladder->Destroy();
		EXPECT_TRUE(Bench.StepUntil([&] { return OnServer->GetQPMovementComponent()->IsWalking(); }));
	}
}

TEST_F(MovingPlayers, FlyingEndsOnTheGround)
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
	// A player who sprints flies faster in all directions.
	own->SetWantsToSprintAndHoldSprint(true, true, false);
	own->SetIsPressingJump(true);
	Go(0.3f);
	EXPECT_EQ(OnServer->GetVelocity(), FVector(6000, 0, 6000));
	own->SetIsPressingJump(false);
	own->bWantsToCrouch = true;
	Go(1, FVector::ZeroVector);
	own->bWantsToCrouch = false;
	Go(0.5f, FVector::ZeroVector);
	EXPECT_TRUE(own->IsWalking());
	EXPECT_TRUE(OnServer->GetQPMovementComponent()->IsWalking());
	EXPECT_LT(FVector::Dist(OnServer->GetActorLocation(), Own->GetActorLocation()), 1);
}

TEST_F(MovingPlayers, FlyingEndsAfterARagdoll)
{
	OnServer->ClientCheatFly();
	Go(0.5f, FVector::ZeroVector);
	EXPECT_TRUE(OnServer->GetCharacterMovement()->IsFlying());
	OnServer->RagdollCharacter(true);
	Go(0.5f, FVector::ZeroVector);
	OnServer->RagdollCharacter(false);
	Go(1, FVector::ZeroVector);
	for (const AQPCharacterPlayer* const body : {OnServer, Own})
	{
		EXPECT_TRUE(body->GetCharacterMovement()->IsWalking());
		EXPECT_FALSE(body->GetCharacterMovement()->bCheatFlying) << "no shore would end a swim";
	}
}

/** A train may throw players into a gap between itself and a wall. */
TEST_F(MovingPlayers, RagdolledPlayersGetUpWhereThereIsRoom)
{
	OnServer->RagdollCharacter(true);
	ASSERT_TRUE(Bench.StepUntil([&] { return Own->IsRagdolled(); }));
	Build(
		[&](AActor* actor)
		{
			for (const double side : {-1., 1.})
			{
				AddBox(actor, OnServer->GetActorLocation() + FVector(0, side * 70, 0), FVector(200, 50, 300));
			}
		});
	OnServer->RagdollCharacter(false);
	EXPECT_FALSE(Bench.Server->EncroachingBlockingGeometry(OnServer, OnServer->GetActorLocation(), FRotator::ZeroRotator));
	ASSERT_TRUE(Bench.StepUntil([&] { return !Own->IsRagdolled(); }));
	Go(0.5f, FVector::ZeroVector);
	EXPECT_LT(Gap(), 1);
}

TEST_F(MovingPlayers, PlayersInTubesCannotJumpOrCollide)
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

TEST_F(MovingPlayers, ParachutesSlowAFastFall)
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
	AQPEquipment* const parachute =
		OnServer->SpawnEquipment(LoadClass<AQPEquipment>(nullptr, TEXT("/Test/Equip_Parachute.Equip_Parachute_C")), OnServer);
	OnServer->EquipEquipment(parachute);
	// Ben receives the player before the parachute, as somebody who joins late may.
	Bench.HoldActor(*Ben, parachute);
	const auto isOpen = [](const AQPCharacterPlayer* body)
	{
		return body->GetQPMovementComponent()->IsParachuting() &&
			   Cast<AQPParachute>(body->GetActiveEquipments().Last())->IsDeployed();
	};
	Own->GetQPMovementComponent()->SetIsPressingJump(true);
	OnServer->SetActorLocation(OnServer->GetActorLocation() + FVector(0, 0, 5000));
	Go(1.2f);
	EXPECT_TRUE(Own->GetCharacterMovement()->IsFalling()) << "not fast enough";
	Bench.Network.SetConditions({.Delay = 0.05f, .Jitter = 0.01f, .Loss = 0.05f});
	Corrections = 0;
	Go(0.8f);
	EXPECT_TRUE(isOpen(Own) && isOpen(OnServer));
	Bench.HoldActor(*Ben, parachute, false);
	Own->GetQPMovementComponent()->SetIsPressingJump(false);
	Go(1);
	EXPECT_TRUE(isOpen(Seen));
	EXPECT_GT(OnServer->GetVelocity().Z, -800);
	EXPECT_NEAR(OnServer->GetVelocity().X, 1000, 50);
	Own->GetQPMovementComponent()->SetWantsToSprintAndHoldSprint(true, true, false);
	Go(1);
	EXPECT_GT(OnServer->GetVelocity().X, 1300) << "the key for sprinting makes the flight faster";
	Own->GetQPMovementComponent()->SetWantsToSprintAndHoldSprint(false, true, false);
	Own->GetQPMovementComponent()->SetIsPressingJump(true);
	Go(1, FVector::ZeroVector);
	EXPECT_LT(OnServer->GetVelocity().X, 300) << "the key that has opened the parachute slows down the flight";
	Own->GetQPMovementComponent()->SetIsPressingJump(false);
	const auto isOnGround = [&]
	{ return Own->GetCharacterMovement()->IsWalking() && OnServer->GetCharacterMovement()->IsWalking(); };
	EXPECT_TRUE(GoUntil(isOnGround, FVector::ZeroVector, 8));
	Go(0.5f, FVector::ZeroVector);
	for (const AQPEquipment* const copy : {parachute, Bench.FindCopy(*Ben, parachute)})
	{
		EXPECT_FALSE(Cast<AQPParachute>(copy)->IsDeployed());
	}
	EXPECT_EQ(OnServer->GetHealthPercentage(), 1);
	EXPECT_LT(FVector::Dist(OnServer->GetActorLocation(), Own->GetActorLocation()), 3);
	EXPECT_LT(Corrections, 8);

	// A player who crouches or takes off the parachute falls again.
	Own->GetQPMovementComponent()->SetIsPressingJump(true);
	OnServer->SetActorLocation(OnServer->GetActorLocation() + FVector(0, 0, 12000));
	Go(3);
	ASSERT_TRUE(isOpen(OnServer));
	Own->Crouch();
	Go(0.5f);
	EXPECT_TRUE(OnServer->GetCharacterMovement()->IsFalling());
	Own->UnCrouch();
	Go(1.5f);
	ASSERT_TRUE(isOpen(OnServer));
	OnServer->UnequipEquipment(parachute);
	Go(0.5f);
	EXPECT_TRUE(Own->GetCharacterMovement()->IsFalling() && OnServer->GetCharacterMovement()->IsFalling());
	EXPECT_FALSE(Cast<AQPParachute>(parachute)->IsDeployed());

	// The parachute also carries a body whose player has left.
	OnServer->EquipEquipment(parachute);
	ASSERT_TRUE(GoUntil([&] { return isOpen(OnServer); }));
	// The server keeps the body only if its player has changed something, for example her inventory.
	OnServer->GetInventory()->Empty();
	Bench.RemoveClient(*Ann);
	EXPECT_TRUE(Bench.StepUntil([&] { return OnServer->GetCharacterMovement()->IsWalking(); }, 200));
}

TEST_F(MovingPlayers, PlayersCanVaultLowWallsAndClimbHigherOnes)
{
	TakeVaultingBody();
	Bench.Network.SetConditions({.Delay = 0.05f});
	struct FCase
	{
		double Wall;
		/** Distance behind the wall's face after the second jump, in cm. */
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

TEST_F(MovingPlayers, DisconnectedPlayersStopAndLandSafely)
{
	FRuntimeBuildableInstanceData ceiling;
	ceiling.BuiltWithRecipe = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
	ceiling.Transform.SetLocation(FVector(0, 3000, 180));
	const TSubclassOf<AQPBuildable> floorClass = LoadSample<AActor>(TEXT("Building/Build_HallFloor"));
	AQPLightweightBuildableSubsystem::Get(Bench.Server.GetWorld())->AddFromBuildableInstanceData(floorClass, ceiling);
	// The server keeps the body only if its player has changed something, for example her inventory.
	OnServer->GetInventory()->Empty();
	const auto comeBack = [this]
	{
		Ann = &Join(TEXT("Ann"));
		Own = GetBody(*Ann);
		ASSERT_EQ(FindOnServer(TEXT("Ann"))->GetPawn(), OnServer);
	};
	const auto leave = [this](double height)
	{
		Bench.RemoveClient(*Ann);
		Bench.Step(96);
		Bench.Settle();
		for (const AQPCharacterPlayer* const copy : {OnServer, Seen})
		{
			EXPECT_NEAR(copy->GetActorLocation().Z, height, 1);
			EXPECT_TRUE(copy->GetVelocity().IsZero());
		}
		EXPECT_LT(FVector::Dist(OnServer->GetActorLocation(), Seen->GetActorLocation()), 1) << "it runs on for nobody";
	};
	Go(1);
	leave(98);
	comeBack();
	OnServer->SetActorLocation(FVector(0, 0, 4000));
	Go(0.2f);
	leave(98);
	EXPECT_EQ(OnServer->GetHealthPercentage(), 1) << "nobody could soften that fall";

	comeBack();
	OnServer->SetActorLocation(FVector(-600, 3000, 98));
	Go(0.5f, FVector::ZeroVector);
	Own->Crouch();
	Go(2);
	leave(66);
	// On this line, the ceiling arrives when she can already stand up.
	Bench.Network.SetConditions({.Delay = 0.04f, .Jitter = 0.02f});
	comeBack();
	Bench.Network.SetConditions({});
	Bench.CountCalls(Bench.Server, TEXT("ClientAdjustPosition"), Corrections);
	Corrections = 0;
	Go(1);
	EXPECT_TRUE(Own->bIsCrouched && OnServer->bIsCrouched) << "there is no room to stand";
	Go(1);
	EXPECT_FALSE(Own->bIsCrouched || OnServer->bIsCrouched);
	EXPECT_LT(Corrections, 3);

	const double above = OnServer->GetActorLocation().Z + 300;
	OnServer->SetActorLocation(FVector(0, 3000, above));
	Go(1, FVector::ZeroVector);
	const double onTop = OnServer->GetActorLocation().Z;
	EXPECT_GT(onTop, 250);
	leave(onTop);
	AQPLightweightBuildableSubsystem::Get(Bench.Server.GetWorld())->RemoveByInstanceIndex(floorClass, 0);
	Bench.Step(96);
	EXPECT_NEAR(OnServer->GetActorLocation().Z, 98, 1) << "friends have taken down what it stood on";
	EXPECT_NEAR(Seen->GetActorLocation().Z, 98, 1);
}

TEST_F(MovingPlayers, StayCrouchedAfterARagdoll)
{
	Own->Crouch();
	Go(0.5f);
	OnServer->RagdollCharacter(true);
	ASSERT_TRUE(Bench.StepUntil([&] { return !OnServer->IsRagdolled() && !Own->IsRagdolled(); }));
	Go(1);
	for (const AQPCharacterPlayer* const copy : {Own, OnServer, Seen})
	{
		EXPECT_TRUE(copy->bIsCrouched);
		EXPECT_NEAR(copy->GetVelocity().X, 300, 1);
		EXPECT_NEAR(copy->GetMesh3P()->GetComponentLocation().Z, 2, 1) << "its feet are on the ground";
	}
}

TEST_F(MovingPlayers, AreTheSameInShortAndInLongFrames)
{
	TakeVaultingBody();
	OnServer->EquipEquipment(OnServer->SpawnEquipment(LoadSample<AActor>(TEXT("Equipment/BP_Parachute")), OnServer));
	// Players are teleported to the start, which would take different times.
	Bench.Network.SetConditions({});
	UQPCharacterMovementComponent* const movement = Own->GetQPMovementComponent();
	float frame = 0.f;
	const auto go = [&](float seconds)
	{
		for (int32 frames = FMath::RoundToInt(seconds / frame); frames > 0; --frames)
		{
			Own->AddMovementInput(FVector::ForwardVector);
			Bench.Step(1, frame);
		}
	};
	const auto slide = [&]
	{
		movement->SetWantsToSprintAndHoldSprint(true, true, false);
		go(1);
		Own->Crouch();
		go(0.6f);
		Own->Jump();
		go(0.4f);
	};
	const auto jumpTwice = [&]
	{
		go(0.6f);
		Own->Jump();
		go(0.1f);
		Own->Jump();
		go(0.4f);
	};
	const auto brake = [&]
	{
		movement->SetIsPressingJump(true);
		go(2);
	};
	struct FCase
	{
		const char* Name;
		TFunctionRef<void()> Play;
		double StartHeight;
		double Wall;
		/** Tolerance in cm. The parachute opens a frame earlier or later. */
		double HeightTolerance;
	};
	double y = 1000;
	for (const FCase& item :
		{FCase{"slides and jumps out of it", slide, 98, 0, 1}, FCase{"climbs a ledge", jumpTwice, 98, 170, 1},
			FCase{"vaults", jumpTwice, 98, 125, 1}, FCase{"brakes with a parachute", brake, 5000, 0, 60}})
	{
		y += 1000;
		Build([&](AActor* actor) { AddBox(actor, FVector(620, y, item.Wall / 2 - 1), FVector(20, 400, item.Wall / 2)); });
		FVector place, velocity;
		for (const float length : {1.f / 120, 1.f / 60, 1.f / 20})
		{
			SCOPED_TRACE(testing::Message() << item.Name << ", frames of " << length);
			movement->ReleaseKeys();
			Own->StopJumping();
			OnServer->SetActorLocation(FVector(0, y, 98));
			Bench.Step(64);
			OnServer->SetActorLocation(FVector(0, y, item.StartHeight));
			Bench.Step(2);
			frame = length;
			item.Play();
			if (length == 1.f / 120)
			{
				place = Own->GetActorLocation();
				velocity = Own->GetVelocity();
			}
			EXPECT_NEAR(Own->GetActorLocation().X, place.X, 30);
			EXPECT_NEAR(Own->GetActorLocation().Z, place.Z, item.HeightTolerance);
			EXPECT_LT(FVector::Dist(Own->GetVelocity(), velocity), 25);
		}
	}
}
