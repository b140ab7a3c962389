#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Decor/QPBuildableJumppad.h"
#include "Engine/World.h"
#include "Misc/PlayerTerminal.h"
#include "VarnholtLog.h"
#include "Vehicles/QPVehicle.h"

// Launching from a jump pad. This runs on the server and on clients, so that players see themselves fly without a delay.

void AQPBuildableJumppad::OnOverlapBegin(UPrimitiveComponent* overlappedComponent, AActor* otherActor,
	UPrimitiveComponent* otherComp, int32 otherBodyIndex, bool isFromSweep, const FHitResult& sweepResult)
{
	if (!IsValid(otherActor) || otherActor == this)
	{
		return;
	}
	if (AQPCharacterBase* const character = Cast<AQPCharacterBase>(otherActor))
	{
		CharactersToLaunch.AddUnique(character);
	}
	if (AQPVehicle* const vehicle = Cast<AQPVehicle>(otherActor))
	{
		VehiclesToLaunch.AddUnique(vehicle);
	}
	else if (IsValid(otherComp) && otherComp->IsSimulatingPhysics())
	{
		ComponentsToLaunch.AddUnique(otherComp);
	}
	TryLaunch();
}

void AQPBuildableJumppad::OnOverlapEnd(
	UPrimitiveComponent* overlappedComponent, AActor* otherActor, UPrimitiveComponent* otherComp, int32 otherBodyIndex)
{
	CharactersToLaunch.Remove(Cast<AQPCharacterBase>(otherActor));
	VehiclesToLaunch.Remove(Cast<AQPVehicle>(otherActor));
	ComponentsToLaunch.Remove(otherComp);
}

bool AQPBuildableJumppad::HasSomethingToLaunch() const
{
	return !ComponentsToLaunch.IsEmpty() || !CharactersToLaunch.IsEmpty() || !VehiclesToLaunch.IsEmpty();
}

void AQPBuildableJumppad::TryLaunch()
{
	if (mHasPowerForLaunch && HasSomethingToLaunch())
	{
		Launch();
	}
}

void AQPBuildableJumppad::Launch()
{
	// Hides these log messages from players who play in a text terminal, because they notice the launch anyway.
	const FScopedLogOnly scope;
	UE_LOG(LogJumpPad, Display, TEXT("LAUNCH [Components: %i, Characters: %i, Vehicles: %i]"), ComponentsToLaunch.Num(),
		CharactersToLaunch.Num(), VehiclesToLaunch.Num());
	// Simulates the trajectory again, because something may have been built in its way since the last simulation.
	ResimulateTrajectory();
	float highest = 0.f;
	for (UPrimitiveComponent* const component : Exchange(ComponentsToLaunch, {}))
	{
		highest = FMath::Max(highest, IsValid(component) ? LaunchComponent(component) : 0.f);
	}
	for (AQPCharacterBase* const character : Exchange(CharactersToLaunch, {}))
	{
		highest = FMath::Max(highest, IsValid(character) ? LaunchCharacter(character) : 0.f);
		if (AQPCharacterPlayer* const player = IsValid(character) ? Cast<AQPCharacterPlayer>(character) : nullptr)
		{
			CountLaunch(player);
		}
	}
	for (const AQPVehicle* const vehicle : Exchange(VehiclesToLaunch, {}))
	{
		highest = FMath::Max(highest, IsValid(vehicle) ? LaunchVehicle(vehicle) : 0.f);
	}
	if (HasAuthority())
	{
		mCurrentPowerLevel = FMath::Max(mCurrentPowerLevel - mLaunchPowerCost, 0.f);
		UpdateHasPowerForLaunch();
	}
	UE_LOG(LogJumpPad, Display, TEXT("Highest Launch Velocity: %f"), highest);
	ScheduleTaskOnMainThread([this, highest] { OnLaunch(highest); });
}

float AQPBuildableJumppad::LaunchComponent(UPrimitiveComponent* component) const
{
	const FVector velocity = CalculateLaunchVelocity(component->GetComponentLocation(), GetWorld()->GetGravityZ());
	if (!velocity.IsZero())
	{
		component->AddImpulse(velocity - component->GetComponentVelocity(), NAME_None, true);
	}
	return float(velocity.Size());
}

float AQPBuildableJumppad::LaunchCharacter(AQPCharacterBase* character) const
{
	UCharacterMovementComponent* const movement = character->GetCharacterMovement();
	if (!IsValid(movement))
	{
		return 0.f;
	}
	const FVector velocity = CalculateLaunchVelocity(movement->GetActorFeetLocation(), movement->GetGravityZ());
	if (!velocity.IsZero())
	{
		// Characters in a custom movement mode keep this mode, for example if they fly or are inside a tube.
		if (!movement->IsA<UQPCharacterMovementComponent>() || movement->MovementMode != MOVE_Custom)
		{
			movement->SetMovementMode(MOVE_Falling);
		}
		movement->AddImpulse(velocity - character->GetVelocity(), true);
	}
	return float(velocity.Size());
}

float AQPBuildableJumppad::LaunchVehicle(const AQPVehicle* vehicle) const
{
	const FVector velocity =
		CalculateLaunchVelocity(vehicle->GetActorLocation(), GetWorld()->GetGravityZ()) * vehicle->GetJumpPadForceMultiplier();
	UPrimitiveComponent* const body = Cast<UPrimitiveComponent>(vehicle->GetRootComponent());
	if (body && !velocity.IsZero())
	{
		body->SetAllPhysicsLinearVelocity(velocity);
	}
	return float(velocity.Size());
}

FVector AQPBuildableJumppad::CalculateLaunchVelocity(const FVector& startLocation, float gravity) const
{
	// An object that starts below the trajectory's start may have to rise higher than MaxHeight to reach EndLocation.
	const FVector way = mTrajectoryData.EndLocation - startLocation;
	const float height = FMath::Max(mTrajectoryData.MaxHeight, float(way.Z));
	if (gravity >= 0 || height <= 0)
	{
		return FVector::ZeroVector;
	}
	const float rise = FMath::Sqrt(-2 * height / gravity);
	const float fall = FMath::Sqrt(FMath::Max(2 * (float(way.Z) - height) / gravity, 0.f));
	const float time = rise + fall;
	FVector velocity(way.X / time, way.Y / time, FMath::Sqrt(-2 * gravity * height));
	const float highest = gravity / GetWorld()->GetGravityZ() * mLaunchVelocity;
	if (velocity.SizeSquared() > FMath::Square(double(highest)))
	{
		velocity = velocity.GetSafeNormal() * highest;
		UE_LOG(LogJumpPad, Warning, TEXT("Exceeding max launch velocity, reducing to max."));
	}
	UE_LOG(LogJumpPad, Display, TEXT("Launch Velocity: %f"), velocity.Size());
	return velocity;
}

// Counting how often a player is launched in a row, also by different jump pads

namespace
{
	struct FJumpPadPlayerTrackingData
	{
		TWeakObjectPtr<AQPCharacterPlayer> Player;
		int32 NumChainedBounces = 0;
		double LastLaunch = 0.;
	};
}

void AQPBuildableJumppad::CountLaunch(AQPCharacterPlayer* player)
{
	static TArray<FJumpPadPlayerTrackingData> players;
	players.RemoveAll([](const FJumpPadPlayerTrackingData& data) { return !data.Player.IsValid(); });
	const double now = GetWorld()->GetTimeSeconds();
	FJumpPadPlayerTrackingData* data =
		players.FindByPredicate([player](const FJumpPadPlayerTrackingData& other) { return other.Player == player; });
	if (!data)
	{
		UE_LOG(LogJumpPad, Verbose, TEXT("Creating new jump pad tracking data for player \"%s\". Num tracked players: %i"),
			*player->GetName(), players.Num());
		data = &players.Add_GetRef({player});
	}
	else if (const double time = now - data->LastLaunch; time >= mPlayerChainJumpResetTime)
	{
		data->NumChainedBounces = 0;
		UE_LOG(LogJumpPad, Verbose, TEXT("Chained jumps for player \"%s\" reset. Time since last jump: %.2f"), *player->GetName(),
			time);
	}
	else
	{
		++data->NumChainedBounces;
		UE_LOG(LogJumpPad, Verbose, TEXT("Chained jump for player \"%s\" now at %i. Time since last jump: %.2f"),
			*player->GetName(), data->NumChainedBounces, time);
	}
	data->LastLaunch = now;
	OnPlayerLaunched(player, data->NumChainedBounces);
}
