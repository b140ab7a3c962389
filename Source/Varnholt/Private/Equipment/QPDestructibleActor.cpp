#include "Equipment/QPDestructibleActor.h"

#include "Components/StaticMeshComponent.h"
#include "Engine/DamageEvents.h"
#include "Equipment/QPDamageType.h"
#include "GeometryCollection/GeometryCollectionComponent.h"
#include "Net/Replication.h"
#include "TimerManager.h"

AQPDestructibleActor::AQPDestructibleActor()
{
	mStaticMeshProxy = CreateDefaultSubobject<UStaticMeshComponent>(TEXT("StaticMeshProxy"));
	SetRootComponent(mStaticMeshProxy);
}

void AQPDestructibleActor::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPDestructibleActor, mDestructibleActorState);
	DOREPLIFETIME(AQPDestructibleActor, mDestroyedByForceLocation);
	DOREPLIFETIME(AQPDestructibleActor, mDestroyedByRadialForce);
}

void AQPDestructibleActor::BeginPlay()
{
	Super::BeginPlay();
	UGeometryCollectionComponent* const pieces = FindComponentByClass<UGeometryCollectionComponent>();
	if (pieces && mBindChaosPhysicsCollisionEvent && HasAuthority())
	{
		pieces->OnChaosPhysicsCollision.AddUniqueDynamic(this, &AQPDestructibleActor::OnPhysicsCollision);
	}
	ApplyState();
}

void AQPDestructibleActor::PostLoadGame_Implementation(int32, int32)
{
	// If the game was saved while the pieces were flying, they are not shown again after loading.
	if (mDestructibleActorState == EDestructibleActorState::DSS_Fracturing)
	{
		mDestructibleActorState = EDestructibleActorState::DSS_Destroyed;
	}
}

void AQPDestructibleActor::GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const
{
	if (mDestructibleActorState == EDestructibleActorState::DSS_Intact)
	{
		out_data.Append(mClearanceData);
	}
}

float AQPDestructibleActor::TakeDamage(
	float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser)
{
	const float taken = Super::TakeDamage(amount, damageEvent, eventInstigator, damageCauser);
	const UQPDamageType* const type = Cast<UQPDamageType>(damageEvent.DamageTypeClass.GetDefaultObject());
	if (taken > 0.f && type && type->mShouldDamageDestructible)
	{
		Fracture(damageCauser ? damageCauser->GetActorLocation() : GetActorLocation(), taken);
	}
	return taken;
}

float AQPDestructibleActor::GetForceThreshold_Implementation()
{
	const bool canBreak = mBindChaosPhysicsCollisionEvent && mDestructibleActorState == EDestructibleActorState::DSS_Intact;
	return canBreak ? mForceThreshold : TNumericLimits<float>::Max();
}

void AQPDestructibleActor::OnPhysicsCollision(const FChaosPhysicsCollisionInfo& collisionInfo)
{
	const float force = float(collisionInfo.AccumulatedImpulse.Size());
	if (force >= mForceThreshold)
	{
		Fracture(collisionInfo.Location, force);
	}
}

void AQPDestructibleActor::Fracture(const FVector& forceLocation, float radialForce)
{
	constexpr float SecondsUntilRest = 5.f;
	if (!HasAuthority() || mDestructibleActorState != EDestructibleActorState::DSS_Intact)
	{
		return;
	}
	FlushNetDormancy();
	mDestroyedByForceLocation = forceLocation;
	mDestroyedByRadialForce = radialForce;
	mDestructibleActorState = EDestructibleActorState::DSS_Fracturing;
	ApplyState();
	FTimerHandle rest;
	GetWorldTimerManager().SetTimer(rest, this, &AQPDestructibleActor::ComeToRest, SecondsUntilRest);
}

void AQPDestructibleActor::ComeToRest()
{
	FlushNetDormancy();
	mDestructibleActorState = EDestructibleActorState::DSS_Destroyed;
	ApplyState();
}

// State on the server and all clients

void AQPDestructibleActor::ApplyState()
{
	if (mDestructibleActorState == EDestructibleActorState::DSS_Intact)
	{
		return;
	}
	SetActorEnableCollision(false);
	ForEachComponent<UStaticMeshComponent>(false, [](UStaticMeshComponent* mesh) { mesh->SetVisibility(false); });
	if (mDestructibleActorState == EDestructibleActorState::DSS_Fracturing)
	{
		OnDestructibleFractured();
	}
	else
	{
		OnDesctructibleDestroyed();
	}
}

void AQPDestructibleActor::OnDestructibleFractured()
{
	if (UGeometryCollectionComponent* const pieces = FindComponentByClass<UGeometryCollectionComponent>())
	{
		constexpr double SmallestRadius = 500;
		const double distance = FVector::Dist(GetActorLocation(), mDestroyedByForceLocation);
		pieces->AddRadialImpulse(mDestroyedByForceLocation, float(FMath::Max(2 * distance, SmallestRadius)),
			mDestroyedByRadialForce * mDestructionImpulseScale, RIF_Linear, true);
	}
}
