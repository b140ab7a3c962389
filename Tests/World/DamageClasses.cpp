#include "DamageClasses.h"

#include "Components/SphereComponent.h"

AVictim::AVictim(const FObjectInitializer& initializer) : Super(initializer)
{
	GetCollisionComponent()->SetCollisionProfileName(TEXT("Pawn"));
}

void AVictim::BeginPlay()
{
	Super::BeginPlay();
	OnTakeAnyDamage.AddDynamic(this, &AVictim::HearAny);
	OnTakePointDamage.AddDynamic(this, &AVictim::HearPoint);
	OnTakeRadialDamage.AddDynamic(this, &AVictim::HearRadial);
}

void AVictim::Hear(const TCHAR* event, float damage)
{
	Heard += FString::Printf(TEXT("%s%s %g"), Heard.IsEmpty() ? TEXT("") : TEXT(", "), event, damage);
}

FString AVictim::TakeHeard()
{
	return Exchange(Heard, FString());
}

void AVictim::HearAny(AActor*, float damage, const UDamageType* damageType, AController*, AActor*)
{
	Hear(TEXT("Any"), damage);
	LastType = damageType;
}

void AVictim::HearPoint(
	AActor*, float damage, AController*, FVector, UPrimitiveComponent*, FName boneName, FVector, const UDamageType*, AActor*)
{
	Hear(boneName.IsNone() ? TEXT("Point") : *boneName.ToString(), damage);
}

void AVictim::HearRadial(AActor*, float damage, const UDamageType*, FVector, const FHitResult&, AController*, AActor*)
{
	Hear(TEXT("Radial"), damage);
}
