#include "GameFramework/PlayerStart.h"

#include "Components/CapsuleComponent.h"

APlayerStart::APlayerStart(const FObjectInitializer& initializer) : Super(initializer)
{
	CapsuleComponent = CreateDefaultSubobject<UCapsuleComponent>(TEXT("CollisionCapsule"));
	CapsuleComponent->InitCapsuleSize(40.f, 92.f);
	// The capsule only marks the location in the map.
	CapsuleComponent->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	RootComponent = CapsuleComponent;
}
