#include "Equipment/Weapons/QPDestructiveProjectile.h"

#include "Components/SphereComponent.h"
#include "Engine/World.h"
#include "Environment/Foliage/QPFoliageIdentifier.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Environment/Foliage/QPFoliageResourceUserData.h"
#include "Equipment/Weapons/QPExplosiveDestroyableInterface.h"
#include "GameFramework/PlayerController.h"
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
	if (mDestroysFoliage)
	{
		DestroyFoliage();
	}
}

void AQPDestructiveProjectile::DestroyFoliage()
{
	AQPFoliageRemovalSubsystem* const foliage = AQPFoliageRemovalSubsystem::Get(GetWorld());
	if (!foliage)
	{
		return;
	}
	TArray<FPickedUpInstance> destroyed =
		foliage->RemoveFoliageWithinRadius(Cast<APlayerController>(GetShooter()), GetActorLocation(),
			mDestructionCollisionComp->GetScaledSphereRadius(), {UQPFoliageIdentifier_ExplosiveDestroyable::StaticClass()});
	// Sorted by priority, because only the first mMaxParticleSpawnsPerDetonation effects are shown.
	destroyed.Sort(
		[](const FPickedUpInstance& a, const FPickedUpInstance& b)
		{
			return UQPFoliageResourceUserData::Find(a.InstanceMesh)->GetFXPriority() >
				   UQPFoliageResourceUserData::Find(b.InstanceMesh)->GetFXPriority();
		});
	for (int32 index = 0; index < FMath::Min(destroyed.Num(), mMaxParticleSpawnsPerDetonation); ++index)
	{
		const FPickedUpInstance& plant = destroyed[index];
		UGameplayStatics::SpawnEmitterAtLocation(
			this, UQPFoliageResourceUserData::Find(plant.InstanceMesh)->GetExplosionDestroyedEffect(), plant.Location);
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
		// Clients do not destroy replicated actors, because the server does it.
		const bool isOurs = HasAuthority() || !actor->GetIsReplicated();
		if (isOurs && !IQPExplosiveDestroyableInterface::Execute_NotifyExploded(actor) && IsValid(actor))
		{
			actor->Destroy();
		}
	}
}
