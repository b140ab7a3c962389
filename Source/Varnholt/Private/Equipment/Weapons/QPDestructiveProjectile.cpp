#include "Equipment/Weapons/QPDestructiveProjectile.h"

#include "Components/SphereComponent.h"
#include "Engine/World.h"
#include "Equipment/Weapons/QPExplosiveDestroyableInterface.h"
#include "Kismet/GameplayStatics.h"

AQPDestructiveProjectile::AQPDestructiveProjectile()
{
	mDestructionCollisionComp = CreateDefaultSubobject<USphereComponent>(TEXT("DestructionCollisionComp"));
	mDestructionCollisionComp->InitSphereRadius(400.f);
	mDestructionCollisionComp->SetCollisionProfileName(TEXT("NoCollision"));
	mDestructionCollisionComp->SetGenerateOverlapEvents(false);
	mDestructionCollisionComp->SetupAttachment(mCollisionComp);
}

void AQPDestructiveProjectile::OnExplode_Implementation()
{
	Super::OnExplode_Implementation();
	if (mDestroysRelevantActors)
	{
		DestroyRelevantActors();
	}
}

void AQPDestructiveProjectile::DestroyRelevantActors()
{
	FCollisionObjectQueryParams types;
	types.AddObjectTypesToQuery(ECC_WorldStatic);
	types.AddObjectTypesToQuery(ECC_WorldDynamic);
	TArray<FOverlapResult> overlaps;
	GetWorld()->OverlapMultiByObjectType(overlaps, GetActorLocation(), FQuat::Identity, types,
		FCollisionShape::MakeSphere(mDestructionCollisionComp->GetScaledSphereRadius()),
		FCollisionQueryParams(TEXT("Explosion"), false, this));
	TArray<AActor*> relevant;
	for (const FOverlapResult& overlap : overlaps)
	{
		AActor* const actor = overlap.GetActor();
		if (IsValid(actor) && actor->Implements<UQPExplosiveDestroyableInterface>())
		{
			relevant.AddUnique(actor);
		}
	}
	int32 numEffects = 0;
	for (AActor* const actor : relevant)
	{
		IQPExplosiveDestroyableInterface::Execute_SetDestructionInfo(actor, this, GetActorLocation());
		UParticleSystem* const effect = IQPExplosiveDestroyableInterface::Execute_GetExplosiveDestroyEffect(actor);
		if (effect && numEffects < mMaxParticleSpawnsPerDetonation)
		{
			UGameplayStatics::SpawnEmitterAtLocation(this, effect, actor->GetActorLocation());
			++numEffects;
		}
		// What the server replicates goes with the server's.
		const bool isOurs = HasAuthority() || !actor->GetIsReplicated();
		if (isOurs && !IQPExplosiveDestroyableInterface::Execute_NotifyExploded(actor) && IsValid(actor))
		{
			actor->Destroy();
		}
	}
}
