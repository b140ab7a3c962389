#include "Holograms/Logistics/QPPowerSwitchHologram.h"

#include "Engine/HitResult.h"
#include "Power/QPBuildableCircuitSwitch.h"

AQPPowerSwitchHologram::AQPPowerSwitchHologram()
{
	mUseGradualFoundationRotations = true;
}

bool AQPPowerSwitchHologram::CanTakePlaceOf(const AActor* other) const
{
	// Checks the class, because control panels for lights use this preview, too.
	return IsValid(other) && other->IsA<AQPBuildableCircuitSwitch>() && other->GetClass() != mBuildClass && mBuildClass &&
		   mBuildClass->IsChildOf<AQPBuildableCircuitSwitch>();
}

bool AQPPowerSwitchHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	return CanTakePlaceOf(hitResult.GetActor()) || Super::IsValidHitResult(hitResult);
}

bool AQPPowerSwitchHologram::TryUpgrade(const FHitResult& hitResult)
{
	AActor* const other = hitResult.GetActor();
	mUpgradeTarget = CanTakePlaceOf(other) ? CastChecked<AQPBuildableCircuitSwitch>(other) : nullptr;
	if (mUpgradeTarget)
	{
		SetActorTransform(mUpgradeTarget->GetActorTransform());
	}
	return mUpgradeTarget != nullptr;
}

AActor* AQPPowerSwitchHologram::GetUpgradedActor() const
{
	return mUpgradeTarget;
}

void AQPPowerSwitchHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	mUpgradeTarget = CanTakePlaceOf(mUpgradeTarget) ? mUpgradeTarget : nullptr;
}
