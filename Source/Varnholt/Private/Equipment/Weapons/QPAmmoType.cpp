#include "Equipment/Weapons/QPAmmoType.h"

#include "Character/QPCharacterPlayer.h"
#include "Creatures/QPNoise.h"
#include "Engine/NetDriver.h"
#include "Engine/World.h"
#include "Equipment/QPDamageType.h"
#include "Equipment/Weapons/QPProjectile.h"
#include "Equipment/Weapons/QPWeapon.h"
#include "Framework/CollisionChannels.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "VarnholtLog.h"

UQPAmmoType::UQPAmmoType()
{
	mAmmoTickFunction.bCanEverTick = false;
	mAmmoTickFunction.bStartWithTickEnabled = false;
}

void UQPAmmoType::BeginDestroy()
{
	mAmmoTickFunction.UnRegisterTickFunction();
	if (IsTemplate())
	{
		Super::BeginDestroy();
	}
	else
	{
		// Skips the log message of UQPItemDescriptor. This object is the magazine of a weapon, and magazines are destroyed all the time.
		UObject::BeginDestroy();
	}
}

UWorld* UQPAmmoType::GetWorld() const
{
	return IsValid(mInstigator.Get()) ? mInstigator->GetWorld() : nullptr;
}

// Networking. Remote calls of the ammunition are sent through its weapon, or through the shooter.

int32 UQPAmmoType::GetFunctionCallspace(UFunction* function, FFrame* stack)
{
	UObject* const outer = GetOuter();
	return IsValid(outer) && outer->IsA<AActor>() ? outer->GetFunctionCallspace(function, stack)
												  : int32(FunctionCallspace::Local);
}

bool UQPAmmoType::CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack)
{
	AActor* const speaker = GetHolder();
	UNetDriver* const driver = IsValid(speaker) ? speaker->GetNetDriver() : nullptr;
	if (driver)
	{
		driver->ProcessRemoteFunction(speaker, function, parameters, outParameters, stack, this);
	}
	return driver != nullptr;
}

void UQPAmmoType::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPAmmoType, mHasBeenInitialized);
	DOREPLIFETIME(UQPAmmoType, mAmmoTarget);
	DOREPLIFETIME(UQPAmmoType, mWeaponDamageMultiplier);
	DOREPLIFETIME(UQPAmmoType, mWeapon);
	DOREPLIFETIME(UQPAmmoType, mInstigator);
	DOREPLIFETIME(UQPAmmoType, mFiringTransform);
	DOREPLIFETIME(UQPAmmoType, mFiringDirection);
}

bool UQPAmmoType::ShouldSave_Implementation() const
{
	return !IsTemplate() && GetOuter()->IsA<AQPProjectile>();
}

bool UQPAmmoType::HasAuthority() const
{
	return IsValid(mInstigator.Get()) && mInstigator->HasAuthority();
}

AActor* UQPAmmoType::GetHolder() const
{
	return IsValid(mWeapon.Get()) ? mWeapon.Get() : static_cast<AActor*>(mInstigator.Get());
}

AController* UQPAmmoType::GetShooter() const
{
	const AQPCharacterPlayer* const player = Cast<AQPCharacterPlayer>(mInstigator.Get());
	return player ? player->GetQPPlayerController() : IsValid(mInstigator.Get()) ? mInstigator->GetController() : nullptr;
}

void UQPAmmoType::InitializeAmmoType_Implementation(AQPWeapon* weapon, bool force)
{
	const bool hasWeapon = IsValid(weapon);
	if (!hasWeapon && !force)
	{
		UE_LOG(LogEquipment, Warning, TEXT("%s: Weapon passed is invalid, aborting"), *GetName());
		return;
	}
	mWeapon = hasWeapon ? weapon : nullptr;
	mInstigator = hasWeapon ? weapon->GetOwner<APawn>() : nullptr;
	mWeaponDamageMultiplier = hasWeapon ? weapon->GetWeaponDamageMultiplier() : 1.f;
	mHasBeenInitialized = true;
	if (hasWeapon)
	{
		weapon->mOnWeaponStateChanged.AddUniqueDynamic(this, &UQPAmmoType::OnWeaponStateChanged);
	}
	RegisterTickFunction(true);
}

void UQPAmmoType::OnAmmoTypeEjected_Implementation()
{
	if (IsValid(mWeapon.Get()))
	{
		mWeapon->mOnWeaponStateChanged.RemoveDynamic(this, &UQPAmmoType::OnWeaponStateChanged);
	}
	RegisterTickFunction(false);
}

void UQPAmmoType::OnWeaponStateChanged(EWeaponState oldState, EWeaponState newState)
{
	const bool wasFiring = oldState == EWeaponState::EWS_Firing;
	const bool isFiring = newState == EWeaponState::EWS_Firing;
	if (isFiring && !wasFiring)
	{
		OnBeginFire();
	}
	else if (wasFiring && !isFiring)
	{
		OnEndFire();
	}
}

void UQPAmmoType::RegisterTickFunction(bool isRegistered)
{
	if (!isRegistered || !mAmmoTickFunction.bCanEverTick)
	{
		mAmmoTickFunction.UnRegisterTickFunction();
		return;
	}
	if (mAmmoTickFunction.IsTickFunctionRegistered())
	{
		return;
	}
	const AActor* const holder = IsValid(mWeapon.Get()) ? mWeapon.Get() : GetTypedOuter<AActor>();
	ULevel* const level = holder ? holder->GetLevel() : IsValid(mInstigator.Get()) ? mInstigator->GetLevel() : nullptr;
	if (!level)
	{
		UE_LOG(LogEquipment, Error,
			TEXT("Magazine Object \"%s\" could not register tick function because it was not possible to get a valid level."),
			*GetName());
		return;
	}
	mAmmoTickFunction.Target = this;
	mAmmoTickFunction.SetTickFunctionEnable(mAmmoTickFunction.bStartWithTickEnabled);
	mAmmoTickFunction.RegisterTickFunction(level);
}

void FAmmoTickFunction::ExecuteTick(float deltaTime, ELevelTick, ENamedThreads::Type, const FGraphEventRef&)
{
	if (IsValid(Target))
	{
		Target->AmmoTick(deltaTime);
	}
}

FString FAmmoTickFunction::DiagnosticMessage()
{
	return GetFullNameSafe(Target) + TEXT("[AmmoTick]");
}

USkeletalMesh* UQPAmmoType::GetMagazineMeshWithCustomMaterials() const
{
	if (mMagazineMesh)
	{
		mMagazineMesh->SetMaterials(mMagazineMeshMaterials);
	}
	return mMagazineMesh;
}

void UQPAmmoType::FireAmmunition_Implementation()
{
	if (HasAuthority())
	{
		UQPNoise::MakeNoiseOfType(mFiringNoise, mInstigator, mFiringTransform.GetLocation());
	}
}

bool UQPAmmoType::Trace(FHitResult& out_hit, const FVector& start, const FVector& end) const
{
	const UWorld* const world = GetWorld();
	if (!world)
	{
		return false;
	}
	FCollisionQueryParams params(TEXT("Shot"));
	params.bReturnPhysicalMaterial = true;
	params.AddIgnoredActor(mInstigator);
	params.AddIgnoredActor(mWeapon);
	return world->LineTraceSingleByChannel(out_hit, start, end, WeaponChannel, params);
}

float UQPAmmoType::GetDamageAmount(const UQPDamageType& damageType, float distance) const
{
	const FRichCurve& falloff = *mAmmoDamageFalloff.GetRichCurveConst();
	const bool falls = !falloff.IsEmpty() && mMaxAmmoEffectiveRange > 0.f;
	return damageType.mDamageAmount * mWeaponDamageMultiplier * (falls ? falloff.Eval(distance / mMaxAmmoEffectiveRange) : 1.f);
}

float UQPAmmoType::GetHitDamage(const FHitResult& hit, const UQPDamageType& damageType) const
{
	return GetDamageAmount(damageType, hit.Distance);
}

void UQPAmmoType::DealDamage(const FHitResult& hit) const
{
	if (!HasAuthority() || !hit.bBlockingHit)
	{
		return;
	}
	for (const UQPDamageType* const type : mDamageTypesOnImpact)
	{
		if (type)
		{
			type->ProcessDamage(hit, GetShooter(), GetHolder(), GetHitDamage(hit, *type), {});
		}
	}
}

void UQPAmmoType::SpawnImpactEffects(const FHitResult& hit) const
{
	for (const UQPDamageType* const type : mDamageTypesOnImpact)
	{
		if (type && hit.bBlockingHit)
		{
			type->SpawnEffects(hit, mInstigator);
		}
	}
}
