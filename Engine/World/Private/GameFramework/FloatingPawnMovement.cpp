#include "GameFramework/FloatingPawnMovement.h"

#include "Components/SceneComponent.h"
#include "GameFramework/Controller.h"
#include "GameFramework/Pawn.h"

UFloatingPawnMovement::UFloatingPawnMovement(const FObjectInitializer& initializer) : Super(initializer) {}

void UFloatingPawnMovement::TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction)
{
	Super::TickComponent(deltaTime, tickType, thisTickFunction);
	if (ShouldSkipUpdate(deltaTime) || !PawnOwner)
	{
		return;
	}
	const AController* const controller = PawnOwner->GetController();
	if (controller && controller->IsLocalController())
	{
		// Only the computer that controls the pawn has the player's input. On other computers, the pawn keeps its last velocity.
		ApplyControlInputToVelocity(deltaTime);
	}
	const FVector delta = Velocity * deltaTime;
	if (!delta.IsNearlyZero(1e-6))
	{
		const FVector start = UpdatedComponent->GetComponentLocation();
		FHitResult hit;
		SafeMoveUpdatedComponent(delta, UpdatedComponent->GetComponentQuat(), true, hit);
		if (hit.IsValidBlockingHit())
		{
			HandleImpact(hit, deltaTime, delta);
			SlideAlongSurface(delta, 1.f - hit.Time, hit.Normal, hit, true);
			// Uses the actual velocity. Otherwise, the pawn would suddenly speed up at the end of a wall.
			Velocity = (UpdatedComponent->GetComponentLocation() - start) / deltaTime;
		}
	}
	UpdateComponentVelocity();
}

void UFloatingPawnMovement::ApplyControlInputToVelocity(float deltaTime)
{
	const FVector input = ConsumeInputVector().GetClampedToMaxSize(1);
	const double limit = GetMaxSpeed() * input.Size();
	if (limit > 0 && !IsExceedingMaxSpeed(float(limit)))
	{
		// Turns the velocity toward the direction of the input.
		if (const double speed = Velocity.Size(); speed > 0)
		{
			const FVector turned = input.GetSafeNormal() * speed;
			Velocity += (turned - Velocity) * FMath::Min(double(deltaTime) * TurningBoost, 1.);
		}
	}
	else if (const double speed = Velocity.Size(); speed > 0)
	{
		// Reduces the speed gradually, but not below the limit.
		const double slower = FMath::Max(speed - FMath::Abs(Deceleration) * deltaTime, FMath::Min(limit, speed));
		Velocity *= slower / speed;
	}
	const double allowed = FMath::Max(limit, Velocity.Size());
	Velocity = (Velocity + input * (double(FMath::Abs(Acceleration)) * deltaTime)).GetClampedToMaxSize(allowed);
}
