#include "GameFramework/DefaultPawn.h"

#include "Components/SphereComponent.h"
#include "GameFramework/FloatingPawnMovement.h"
#include "GameFramework/SpectatorPawn.h"

const FName ADefaultPawn::MovementComponentName(TEXT("MovementComponent0"));
const FName ADefaultPawn::CollisionComponentName(TEXT("CollisionComponent0"));

ADefaultPawn::ADefaultPawn(const FObjectInitializer& initializer) : Super(initializer)
{
	CollisionComponent = CreateDefaultSubobject<USphereComponent>(CollisionComponentName);
	CollisionComponent->InitSphereRadius(35.f);
	CollisionComponent->SetCollisionProfileName(TEXT("Pawn"));
	RootComponent = CollisionComponent;
	MovementComponent = CreateDefaultSubobject<UPawnMovementComponent, UFloatingPawnMovement>(MovementComponentName);
	MovementComponent->UpdatedComponent = CollisionComponent;
}

ASpectatorPawn::ASpectatorPawn(const FObjectInitializer& initializer) : Super(initializer)
{
	bReplicates = false;
	bActorEnableCollision = false;
}
