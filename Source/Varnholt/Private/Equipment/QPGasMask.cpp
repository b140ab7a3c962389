#include "Equipment/QPGasMask.h"

#include "Character/QPCharacterPlayer.h"
#include "Equipment/QPDamageType.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Net/Replication.h"

void AQPGasMask::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPGasMask, mFilterCountdown);
	DOREPLIFETIME(AQPGasMask, mPostProcessEnabled);
}

void AQPGasMask::UnEquip()
{
	mIsProtecting = false;
	mPostProcessEnabled = false;
	PostProcessEnabled_OnRep();
	Super::UnEquip();
}

bool AQPGasMask::IsInGasCloud() const
{
	const AQPCharacterPlayer* const character = Cast<AQPCharacterPlayer>(GetOwner());
	return IsValid(character) && character->GetIsInGasCloud();
}

float AQPGasMask::AdjustDamage_Implementation(
	float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser)
{
	const bool isTaken = mIsProtecting && IsEquipped() && damageType &&
						 mDamageTypesToProtectAgainst.ContainsByPredicate(
							 [&](const TSubclassOf<UQPDamageType>& type) { return type == damageType->GetClass(); });
	mAbsorbedDamage += isTaken ? damage : 0.f;
	return isTaken ? 0.f : damage;
}

void AQPGasMask::Tick(float dt)
{
	Super::Tick(dt);
	if (!HasAuthority() || !IsEquipped())
	{
		return;
	}
	if (mAbsorbedDamage > 0.f)
	{
		UseUpFilter();
		return;
	}
	mIsProtecting = mFilterCountdown > 0.f || CanAffordUse();
	mPostProcessTimeLeft -= dt;
	if (mPostProcessTimeLeft <= 0.f)
	{
		SetPostProcessEnabled(false);
	}
}

void AQPGasMask::UseUpFilter()
{
	/** Seconds for which the post-process effect of the mask stays visible after the last damage. */
	constexpr float PostProcessTime = 6.f;
	mFilterCountdown = FMath::Max(mFilterCountdown - Exchange(mAbsorbedDamage, 0.f), 0.f);
	if (mFilterCountdown <= 0.f)
	{
		mIsProtecting = CanAffordUse();
		if (mIsProtecting)
		{
			ChargeForUse();
			mFilterCountdown = mFilterDuration;
		}
	}
	mPostProcessTimeLeft = mIsProtecting ? PostProcessTime : 0.f;
	SetPostProcessEnabled(mIsProtecting);
	FlushItemState();
}

void AQPGasMask::SetPostProcessEnabled(bool enabled)
{
	if (Exchange(mPostProcessEnabled, enabled) != enabled)
	{
		PostProcessEnabled_OnRep();
	}
}

void AQPGasMask::PostProcessEnabled_OnRep()
{
	if (IsLocalInstigator())
	{
		EnablePostProcessing(mPostProcessEnabled);
	}
}

FQPDynamicStruct AQPGasMask::SaveToItemState_Implementation() const
{
	return mFilterCountdown > 0.f ? UQPBlueprintFunctionLibrary::MakeDynamicStruct(FQPGasMaskItemState{mFilterCountdown})
								  : FQPDynamicStruct();
}

void AQPGasMask::LoadFromItemState_Implementation(const FQPDynamicStruct& itemState)
{
	FQPGasMaskItemState state;
	if (UQPBlueprintFunctionLibrary::BreakDynamicStruct(itemState, state))
	{
		mFilterCountdown = FMath::Max(state.FilterCountdown, 0.f);
	}
}
