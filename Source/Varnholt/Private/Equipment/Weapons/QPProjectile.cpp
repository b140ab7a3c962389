#include "Equipment/Weapons/QPProjectile.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/SphereComponent.h"
#include "Creatures/QPNoise.h"
#include "Engine/World.h"
#include "Equipment/QPDamageType.h"
#include "Equipment/Weapons/QPAmmoTypeProjectile.h"
#include "Equipment/Weapons/QPProjectileMovementComponent.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/RotatingMovementComponent.h"
#include "Net/Replication.h"
#include "Player/QPPlayerState.h"
#include "TimerManager.h"

AQPProjectile::AQPProjectile()
{
	bReplicates = true;
	// Only guided projectiles tick. The movement component has its own tick.
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bStartWithTickEnabled = false;
	mCollisionComp = CreateDefaultSubobject<USphereComponent>(TEXT("CollisionComp"));
	mCollisionComp->InitSphereRadius(5.f);
	mCollisionComp->SetCollisionProfileName(TEXT("Projectile"));
	mCollisionComp->SetGenerateOverlapEvents(false);
	SetRootComponent(mCollisionComp);
	mProjectileMovement = CreateDefaultSubobject<UQPProjectileMovementComponent>(TEXT("ProjectileMovement"));
	mProjectileMovement->InitialSpeed = 3000.f;
	mProjectileMovement->bRotationFollowsVelocity = true;
}

void AQPProjectile::PostInitProperties()
{
	Super::PostInitProperties();
	mProjectileCurrentHealth = mProjectileStartingHealth;
}

void AQPProjectile::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPProjectile, mSourceAmmoDescriptor);
	DOREPLIFETIME(AQPProjectile, mInitialVelocity);
	DOREPLIFETIME(AQPProjectile, mHasStopped);
	DOREPLIFETIME(AQPProjectile, mIsHomingProjectile);
	DOREPLIFETIME(AQPProjectile, mMaxHomingAccelerationMagnitude);
	DOREPLIFETIME(AQPProjectile, mTargetActor);
	DOREPLIFETIME(AQPProjectile, mTargetLocation);
}

void AQPProjectile::BeginPlay()
{
	Super::BeginPlay();
	mLaunchLocation = GetActorLocation();
	mGravityScale = mProjectileMovement->ProjectileGravityScale;
	const AQPCharacterPlayer* const player = GetInstigator<AQPCharacterPlayer>();
	if (HasAuthority() && player && !mOwningPlayerState)
	{
		mOwningPlayerState = player->GetControllingPlayerState();
	}
	mProjectileMovement->OnProjectileStop.AddUniqueDynamic(this, &AQPProjectile::OnProjectileStop);
	SetActorTickEnabled(IsGuided());
	if (IsGuided())
	{
		// Otherwise, the first frame would still have the normal gravity, because the movement component ticks before this actor.
		UpdateGuidance();
	}
	if (!mCanBeHitByHomingAmmo && !mShouldAttachOnImpact)
	{
		// Other objects cannot hit this projectile. To detect its own hits, mProjectileMovement does not need this collision.
		mCollisionComp->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	}
	if (mHasStopped)
	{
		StickTo(mHost);
		Rest();
	}
	else if (HasAuthority())
	{
		SetInitialVelocity(mInitialVelocity.IsZero() ? mProjectileMovement->Velocity : mInitialVelocity);
	}
}

// Settings of the ammunition

TArray<TObjectPtr<UQPDamageType>> AQPProjectile::Own(const TArray<UQPDamageType*>& damageTypes)
{
	TArray<TObjectPtr<UQPDamageType>> own;
	for (UQPDamageType* const type : damageTypes)
	{
		if (type)
		{
			own.Add(type);
		}
	}
	return own;
}

void AQPProjectile::SetLifespans(float lifespan, float stickspan)
{
	mProjectileLifespan = lifespan;
	mProjectileStickspan = stickspan;
	if (HasAuthority())
	{
		SetLifeSpan(lifespan);
	}
}

void AQPProjectile::SetSourceAmmoDescriptor(UQPAmmoTypeProjectile* source)
{
	if (!HasAuthority())
	{
		return;
	}
	if (mSourceAmmoDescriptor)
	{
		RemoveReplicatedSubObject(mSourceAmmoDescriptor);
	}
	mSourceAmmoDescriptor =
		source ? NewObject<UQPAmmoTypeProjectile>(this, source->GetClass(), NAME_None, RF_NoFlags, source) : nullptr;
	if (mSourceAmmoDescriptor)
	{
		AddReplicatedSubObject(mSourceAmmoDescriptor);
	}
}

void AQPProjectile::OnRep_SourceAmmoDescriptor()
{
	if (mSourceAmmoDescriptor)
	{
		mSourceAmmoDescriptor->SetupProjectile(this);
		SetActorTickEnabled(IsGuided());
	}
}

void AQPProjectile::SetLook(const FLinearColor& color, float scale)
{
	mProjectileColor = color;
	mProjectileScale = scale;
}

void AQPProjectile::SetIsHomingProjectile(bool isHoming)
{
	if (HasAuthority())
	{
		mIsHomingProjectile = isHoming;
		OnRep_Homing();
	}
}

void AQPProjectile::SetMaximumHomingAccelerationMagnitude(float magnitude)
{
	if (HasAuthority())
	{
		mMaxHomingAccelerationMagnitude = magnitude;
		OnRep_Homing();
	}
}

void AQPProjectile::SetTargetLocation(const FVector& location)
{
	if (HasAuthority())
	{
		mTargetLocation = location;
		OnRep_Homing();
	}
}

void AQPProjectile::OnRep_Homing()
{
	mProjectileMovement->bIsHomingProjectile = mIsHomingProjectile;
	if (mMaxHomingAccelerationMagnitude >= 0.f)
	{
		mProjectileMovement->HomingAccelerationMagnitude = mMaxHomingAccelerationMagnitude;
	}
	if (!mTargetLocation.IsZero())
	{
		mProjectileMovement->SetHomingTargetLocation(mTargetLocation);
	}
}

void AQPProjectile::SetTargetActor(AActor* target)
{
	if (HasAuthority())
	{
		mTargetActor = target;
		OnRep_TargetActor();
	}
}

void AQPProjectile::OnRep_TargetActor()
{
	mProjectileMovement->HomingTargetComponent = mTargetActor ? mTargetActor->GetRootComponent() : nullptr;
}

void AQPProjectile::SetInitialHealth(float health)
{
	mProjectileStartingHealth = health;
	mProjectileCurrentHealth = health;
}

void AQPProjectile::SetInitialVelocity(const FVector& velocity)
{
	if (HasAuthority())
	{
		mInitialVelocity = velocity;
		OnRep_InitialVelocity();
	}
}

void AQPProjectile::OnRep_InitialVelocity()
{
	if (!mHasStopped)
	{
		mProjectileMovement->Velocity = mInitialVelocity;
		mProjectileMovement->UpdateComponentVelocity();
	}
}

void AQPProjectile::SetAndEnableRotation(float rate)
{
	if (!mRotatingMovementComp)
	{
		mRotatingMovementComp = NewObject<URotatingMovementComponent>(this);
		mRotatingMovementComp->RegisterComponent();
	}
	mProjectileMovement->bRotationFollowsVelocity = false;
	mRotatingMovementComp->RotationRate = mThrowRotation * rate;
}

bool AQPProjectile::IsGuided() const
{
	return !mHasStopped && (mIsHomingProjectile || !mGravityScaleOverLifespan.GetRichCurveConst()->IsEmpty());
}

void AQPProjectile::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	mFlightTime += deltaSeconds;
	UpdateGuidance();
}

void AQPProjectile::UpdateGuidance()
{
	const float age = mProjectileLifespan > 0.f ? FMath::Min(mFlightTime / mProjectileLifespan, 1.f) : 0.f;
	const auto evaluate = [](const FRuntimeFloatCurve& curve, float at)
	{ return curve.GetRichCurveConst()->IsEmpty() ? 1.f : curve.GetRichCurveConst()->Eval(at); };
	mProjectileMovement->ProjectileGravityScale = mGravityScale * evaluate(mGravityScaleOverLifespan, age);
	if (!mIsHomingProjectile)
	{
		return;
	}
	if (IsValid(mTargetActor.Get()))
	{
		mTargetLocation = mTargetActor->GetActorLocation();
		mProjectileMovement->SetHomingTargetLocation(mTargetLocation);
	}
	else
	{
		mProjectileMovement->bIsHomingProjectile = !(mSourceAmmoDescriptor && mSourceAmmoDescriptor->NeedsValidTarget());
	}
	const float range = mSourceAmmoDescriptor ? mSourceAmmoDescriptor->GetMaxAmmoEffectiveRange() : 0.f;
	const float distance = range > 0.f ? float(FVector::Dist(mTargetLocation, GetActorLocation())) / range : 0.f;
	mProjectileMovement->SetHomingStrength(
		evaluate(mHomingStrengthOverLifespan, age) * evaluate(mHomingStrengthOverDistanceToTarget, distance));
}

void AQPProjectile::OnProjectileStop(const FHitResult& hitResult)
{
	OnImpact_Native(hitResult);
}

AController* AQPProjectile::GetShooter() const
{
	AController* const shooter = mSourceAmmoDescriptor ? mSourceAmmoDescriptor->GetShooter() : GetInstigatorController();
	if (!shooter && IsValid(mOwningPlayerState.Get()))
	{
		// The character that fired has no controller anymore, for example because the player has respawned as another character.
		return mOwningPlayerState->GetPlayerController();
	}
	return shooter;
}

bool AQPProjectile::IsFrom(const AQPCharacterPlayer& player) const
{
	return GetInstigator() == &player || (mOwningPlayerState && mOwningPlayerState == player.GetControllingPlayerState());
}

float AQPProjectile::GetImpactDamage(const UQPDamageType& damageType, const FHitResult& hit) const
{
	return mSourceAmmoDescriptor
			   ? mSourceAmmoDescriptor->GetDamageAmount(damageType, float(FVector::Dist(mLaunchLocation, hit.ImpactPoint)))
			   : damageType.mDamageAmount;
}

void AQPProjectile::OnImpact_Native(const FHitResult& hitResult)
{
	// Clients do nothing here. The server handles the impact and replicates the result.
	if (!HasAuthority())
	{
		return;
	}
	for (const UQPDamageType* const type : mDamageTypesOnImpact)
	{
		type->ProcessDamage(hitResult, GetShooter(), this, GetImpactDamage(*type, hitResult), {});
	}
	UQPNoise::MakeNoiseOfType(mImpactNoise, GetInstigator(), hitResult.Location);
	Multicast_PlayImpactEffects(hitResult);
	if (IsActorBeingDestroyed())
	{
		return;
	}
	mHasStopped = true;
	Rest();
	if (mShouldAttachOnImpact && hitResult.bBlockingHit && IsValid(hitResult.GetActor()))
	{
		AttachProjectileToImpactActor(hitResult);
	}
	// A projectile that hits a pawn without being attached disappears at once. Otherwise, it would hang in the air.
	const bool isGone = !mShouldAttachOnImpact && Cast<APawn>(hitResult.GetActor());
	SetLifeSpan(isGone ? AtOnce : mProjectileStickspan);
}

void AQPProjectile::Multicast_PlayImpactEffects_Implementation(const FHitResult& hitResult)
{
	for (const UQPDamageType* const type : mDamageTypesOnImpact)
	{
		type->SpawnEffects(hitResult, this);
	}
}

void AQPProjectile::Rest()
{
	SetActorTickEnabled(false);
	mProjectileMovement->StopMovementImmediately();
	mProjectileMovement->SetUpdatedComponent(nullptr);
	if (mRotatingMovementComp)
	{
		mRotatingMovementComp->SetUpdatedComponent(nullptr);
	}
	// Lets pawns pass through a projectile at rest.
	mCollisionComp->SetCollisionResponseToChannel(ECC_Pawn, ECR_Ignore);
	if (HasAuthority())
	{
		SetReplicateMovement(true);
		ForceNetUpdate();
	}
}

void AQPProjectile::OnRep_HasStopped()
{
	if (mHasStopped)
	{
		Rest();
	}
	else
	{
		mProjectileMovement->SetUpdatedComponent(mCollisionComp);
	}
}

void AQPProjectile::AttachProjectileToImpactActor(const FHitResult& hitResult)
{
	StickTo(hitResult.GetActor());
}

void AQPProjectile::StickTo(AActor* host)
{
	if (!HasAuthority())
	{
		return;
	}
	mHost = host;
	if (mHost)
	{
		mHost->OnDestroyed.AddUniqueDynamic(this, &AQPProjectile::OnHostDestroyed);
	}
	const USceneComponent* const root = host ? host->GetRootComponent() : nullptr;
	if (root && root->Mobility == EComponentMobility::Movable)
	{
		AttachToActor(host, FAttachmentTransformRules::KeepWorldTransform);
	}
	else
	{
		constexpr float SecondsBetweenLooks = 0.5f;
		GetWorldTimerManager().SetTimer(mHoldTimer, this, &AQPProjectile::CheckHold, SecondsBetweenLooks, true);
	}
}

void AQPProjectile::CheckHold()
{
	constexpr float Gap = 3.f;
	FCollisionObjectQueryParams solid(ECC_WorldStatic);
	solid.AddObjectTypesToQuery(ECC_WorldDynamic);
	TArray<FOverlapResult> near;
	GetWorld()->OverlapMultiByObjectType(near, GetActorLocation(), FQuat::Identity, solid,
		FCollisionShape::MakeSphere(mCollisionComp->GetScaledSphereRadius() + Gap),
		FCollisionQueryParams(TEXT("ProjectileHold"), false, this));
	// mHost can be null after loading. The projectile then stays attached while it touches anything.
	if (!near.ContainsByPredicate([this](const FOverlapResult& part) { return !mHost || part.GetActor() == mHost; }))
	{
		OnHostDestroyed(mHost);
	}
}

void AQPProjectile::OnHostDestroyed(AActor* host)
{
	if (host != mHost || IsActorBeingDestroyed())
	{
		return;
	}
	// Lets the projectile fall.
	GetWorldTimerManager().ClearTimer(mHoldTimer);
	DetachFromActor(FDetachmentTransformRules::KeepWorldTransform);
	mHost = nullptr;
	mHasStopped = false;
	mProjectileMovement->SetUpdatedComponent(mCollisionComp);
	SetInitialVelocity(FVector::ZeroVector);
}

float AQPProjectile::TakeDamage(float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser)
{
	const AQPProjectile* const other = Cast<AQPProjectile>(damageCauser);
	const bool isAkin = other && (other->IsA(GetClass()) || IsA(other->GetClass()));
	if (isAkin && mSourceAmmoDescriptor && !mSourceAmmoDescriptor->CanTakeDamageBySameProjectileOrChild())
	{
		return 0.f;
	}
	const float taken = Super::TakeDamage(amount, damageEvent, eventInstigator, damageCauser);
	mProjectileCurrentHealth -= taken;
	return taken;
}

// End of the lifetime

void AQPProjectile::TriggerSecondaryWithDelay(float seconds)
{
	if (seconds > 0.f)
	{
		GetWorldTimerManager().SetTimer(mSecondaryTriggerDelayTimer, this, &AQPProjectile::TriggerSecondary, seconds);
	}
	else
	{
		TriggerSecondary();
	}
}

void AQPProjectile::LifeSpanExpired()
{
	if (!HasAuthority())
	{
		// Shows the explosion and hides the projectile, but does not destroy it, because the server destroys it on all clients.
		Explode();
		SetActorHiddenInGame(true);
		return;
	}
	Multicast_Explode();
	Super::LifeSpanExpired();
}

void AQPProjectile::Multicast_Explode_Implementation()
{
	Explode();
}

void AQPProjectile::Explode()
{
	if (!Exchange(mHasExploded, true))
	{
		OnExplode();
	}
}

void AQPProjectile::OnExplode_Implementation()
{
	FHitResult here(nullptr, nullptr, GetActorLocation(), FVector::ZeroVector);
	here.ImpactNormal = FVector::ZeroVector;
	for (const UQPDamageType* const type : mDamageTypesAtEndOfLife)
	{
		if (HasAuthority())
		{
			type->ProcessDamage(here, GetShooter(), this,
				type->mDamageAmount * (mSourceAmmoDescriptor ? mSourceAmmoDescriptor->GetWeaponDamageMultiplier() : 1.f), {this});
		}
		type->SpawnEffects(here, this);
	}
}

void AQPProjectile::PreSaveGame_Implementation(int32, int32)
{
	const FTimerManager& timers = GetWorldTimerManager();
	mSavedInstigator = GetInstigator();
	mSavedLifeSpan = FMath::Max(GetLifeSpan(), 0.f);
	mSavedTriggerDelay = timers.GetTimerRemaining(mSecondaryTriggerDelayTimer);
	mInitialVelocity = mHasStopped ? FVector::ZeroVector : mProjectileMovement->Velocity;
}

void AQPProjectile::PostLoadGame_Implementation(int32, int32)
{
	const float health = mProjectileCurrentHealth;
	if (mSourceAmmoDescriptor)
	{
		mSourceAmmoDescriptor->SetAmmoInstigator(mSavedInstigator);
		mSourceAmmoDescriptor->SetupProjectile(this);
	}
	mProjectileCurrentHealth = health;
	SetLifeSpan(mSavedLifeSpan);
	if (mSavedTriggerDelay >= 0.f)
	{
		TriggerSecondaryWithDelay(FMath::Max(mSavedTriggerDelay, AtOnce));
	}
}
