#pragma once

#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Engine/NetConnection.h"
#include "Engine/World.h"
#include "Framework/CollisionChannels.h"
#include "GameFramework/PlayerController.h"
#include "NetBench.h"
#include "SampleSight.h"

#include <gtest/gtest.h>

// Functions that let an FNetMachine use things: the player is placed in front of a thing, looks at it and presses the use key

inline AQPCharacterPlayer* FindBodyOnServer(const FNetBench& bench, const FNetMachine& client)
{
	return AQPCharacterPlayer::FindBody(bench.GetConnection(client)->PlayerController->GetPawn());
}

/** Finds a place on the ground with room for the player, from where the thing can be aimed at. Returns false if there is none. */
inline bool FindStand(const AQPCharacterPlayer& body, const AActor& thing, FVector& outStand)
{
	constexpr double Reach = 250.;
	constexpr double StepAside = 75.;
	constexpr double StepBefore = 100.;
	constexpr double AboveFoot = 150.;
	constexpr double Deepest = 1000.;
	constexpr double Farthest = 1e9;
	const UWorld& world = *body.GetWorld();
	const UCapsuleComponent& shape = *body.GetCapsuleComponent();
	const FVector eyes = body.GetActorRotation().UnrotateVector(body.GetPawnViewLocation() - body.GetActorLocation());
	const FBox box = GetThingBox(thing);
	const FBox around = box.ExpandBy(Reach);
	const double apart = FMath::Max(StepAside, around.GetSize().GetMax() / 20.);
	const FCollisionQueryParams others(TEXT("FindStand"), false, &body);
	double nearest = Farthest;
	for (double x = around.Min.X; x <= around.Max.X; x += apart)
	{
		for (double y = around.Min.Y; y <= around.Max.Y; y += apart)
		{
			const FVector place(x, y, box.Min.Z + AboveFoot);
			const double distance = FMath::Abs(FVector::Dist2D(box.GetClosestPointTo(place), place) - StepBefore);
			FHitResult ground;
			FVector aim;
			if (distance < nearest &&
				world.LineTraceSingleByChannel(ground, place, place - FVector(0, 0, Deepest), ECC_Pawn, others) &&
				!ground.bStartPenetrating)
			{
				const FVector stand = ground.ImpactPoint + FVector(0, 0, body.GetDefaultHalfHeight() + 5.);
				const FRotator turned(0, (box.GetCenter() - stand).Rotation().Yaw, 0);
				if (!world.OverlapBlockingTestByChannel(stand, FQuat::Identity, ECC_Pawn, shape.GetCollisionShape(), others) &&
					FSampleSight(body, stand + turned.RotateVector(eyes)).FindUse(thing, false, aim))
				{
					nearest = distance;
					outStand = stand;
				}
			}
		}
	}
	return nearest < Farthest;
}

/** Places the player where a server actor can be used, and turns the view to it until the game offers to use it. */
inline void LookAtThing(FNetBench& bench, const FNetMachine& machine, AActor* thing)
{
	AQPCharacterPlayer* const body = FindBodyOnServer(bench, machine);
	AQPCharacterPlayer* const own = bench.FindCopy(machine, body);
	FVector stand;
	ASSERT_TRUE(FindStand(*body, *thing, stand)) << thing->GetName() << ": nobody can aim at it";
	body->SetActorLocation(stand);
	own->SetActorLocation(stand);
	// Waits for several frames, because the player may still fall and her eyes with her. A new vehicle falls, too.
	constexpr int32 UntilSheStands = 4;
	constexpr double MostPerFrame = 1.;
	int32 numFramesSeen = 0;
	double height = thing->GetActorLocation().Z;
	const auto look = [&]
	{
		const AActor* const copy = bench.FindCopy(machine, thing);
		FVector eyes, aim = GetThingBox(*thing).GetCenter();
		FRotator view;
		machine.GetController()->GetPlayerViewPoint(eyes, view);
		if (copy)
		{
			FSampleSight(*own, eyes).FindUse(*copy, false, aim);
		}
		machine.GetController()->SetControlRotation((aim - eyes).Rotation());
		const double before = Exchange(height, thing->GetActorLocation().Z);
		const bool isSeen = copy && own->GetBestUsableActor() == copy && body->GetBestUsableActor() == thing &&
							FMath::Abs(height - before) < MostPerFrame;
		numFramesSeen = isSeen ? numFramesSeen + 1 : 0;
		return numFramesSeen > UntilSheStands;
	};
	ASSERT_TRUE(bench.StepUntil(look)) << thing->GetName() << ": she looks at " << GetNameSafe(own->GetBestUsableActor());
}

/** Looks at a thing and presses the use key. */
inline void UseThing(FNetBench& bench, const FNetMachine& machine, AActor* thing)
{
	LookAtThing(bench, machine, thing);
	if (!testing::Test::HasFatalFailure())
	{
		machine.GetScreen().Tap(EKeys::E);
		bench.Step(4);
	}
}
