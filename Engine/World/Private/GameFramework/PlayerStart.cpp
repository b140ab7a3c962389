#include "GameFramework/PlayerStart.h"

#include "Components/CapsuleComponent.h"

APlayerStart::APlayerStart(const FObjectInitializer& initializer) : Super(initializer)
{
	CapsuleComponent = CreateDefaultSubobject<UCapsuleComponent>(TEXT("CollisionCapsule"));
	CapsuleComponent->InitCapsuleSize(40.f, 92.f);
	// The capsule only shows the size of a player in the map.
	CapsuleComponent->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	RootComponent = CapsuleComponent;
}
