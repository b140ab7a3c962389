#include "GameFramework/PlayerStart.h"

#include "Components/CapsuleComponent.h"

APlayerStart::APlayerStart(const FObjectInitializer& initializer) : Super(initializer)
{
	CapsuleComponent = CreateDefaultSubobject<UCapsuleComponent>(TEXT("CollisionCapsule"));
	CapsuleComponent->InitCapsuleSize(40.f, 92.f);
	// A mark in the map: nothing should meet it
	CapsuleComponent->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	RootComponent = CapsuleComponent;
}
