// Round of a simulated player (SampleRound.h) for the landscape: swims in the brook and the lake, and looks at the cliff and the sky.

#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Environment/QPCliffActor.h"
#include "Environment/QPRiver.h"
#include "Environment/QPSkySphere.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GrassInstancedStaticMeshComponent.h"
#include "SampleRound.h"

namespace
{
	/** Locations relative to the spring of the brook. Players enter the water at Bank and leave it at OtherBank. */
	const FVector Bank(500, 0, 0);
	const FVector OtherBank(-1500, -3000, 0);
	constexpr double FarEnough = 200;

	class FLakeRound : public FSampleRound
	{
	public:
		explicit FLakeRound(AQPPlayerController* player);

	protected:
		/** Constructor for derived classes, which add their own steps. */
		FLakeRound(AQPPlayerController* player, const FVector& place) : FSampleRound(player) { Place = place; }
		void PlanGettingOut();
		/** Returns the place where the brook begins. Gives up if the map has no brook. */
		FVector GetSpring();
	};
	class FAshoreRound : public FLakeRound
	{
	public:
		explicit FAshoreRound(AQPPlayerController* player) : FLakeRound(player, FVector::ZeroVector) { PlanGettingOut(); }
	};

	const TSampleRoundCommand<FAshoreRound> PlayAshore(
		TEXT("PlayAshoreRound"), TEXT("Lets your character swim out of the brook."));

	const TSampleRoundCommand<FLakeRound> PlayLake(TEXT("PlayLakeRound"),
		TEXT("Lets your character drift down the brook, swim ashore and look around. For any number of players."));
}

FLakeRound::FLakeRound(AQPPlayerController* player) : FSampleRound(player)
{
	const auto isSwimming = [this] { return GetBody()->GetCharacterMovement()->IsSwimming(); };

	// Skips the walk if the player is in the water already.
	Steps.Add({TEXT("walks to the brook"), [this, isSwimming] { return isSwimming() || WalkTo(GetSpring() + Bank); }});
	Steps.Add({TEXT("jumps in"), [this, isSwimming]
		{
			LookAt(GetSpring() - Bank);
			Hold(EKeys::W, !isSwimming());
			Place = GetBody()->GetActorLocation();
			return isSwimming();
		}});
	Steps.Add({TEXT("is carried along by the current"),
		[this] { return FVector::Dist2D(Place, GetBody()->GetActorLocation()) > FarEnough; }});
	PlanGettingOut();
	Steps.Add({TEXT("sees moss on the cliff"), [this]
		{
			const AActor* const cliff = FindNearest<AQPCliffActor>();
			bool isGreen = false;
			cliff->ForEachComponent<UGrassInstancedStaticMeshComponent>(
				false, [&](const UGrassInstancedStaticMeshComponent* plants) { isGreen |= plants->GetNumRenderInstances() > 0; });
			const FVector before = cliff->GetComponentsBoundingBox(true).GetClosestPointTo(GetBody()->GetActorLocation());
			return isGreen || (WalkTo(before) && false);
		}});
	Steps.Add({TEXT("looks at the sky"),
		[this]
		{
			Hold(EKeys::W, false);
			return !FindNearest<AQPSkySphere>()->GetCurrentWeatherState().EntryName.IsNone();
		},
		[this] {
			return FString::Printf(
				TEXT("looks up: %s"), *FindNearest<AQPSkySphere>()->GetCurrentWeatherState().EntryName.ToString());
		}});
}

FVector FLakeRound::GetSpring()
{
	const AQPRiver* const brook = FindNearest<AQPRiver>();
	if (!brook)
	{
		GiveUp(TEXT("finds no brook"));
		return FVector::ZeroVector;
	}
	return brook->GetActorLocation();
}

void FLakeRound::PlanGettingOut()
{
	Steps.Add({TEXT("climbs onto the bank"), [this]
		{
			LookAt(GetSpring() + OtherBank);
			const bool isOut = FVector::Dist2D(GetSpring() + OtherBank, GetBody()->GetActorLocation()) < FarEnough;
			Hold(EKeys::W, !isOut);
			return isOut;
		}});
}
