#include "Environment/QPGasPillarCloud.h"

#include "Engine/World.h"
#include "Environment/QPGasPillar.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Net/Replication.h"
#include "NiagaraComponent.h"
#include "NiagaraDataInterfaceArrayFunctionLibrary.h"
#include "NiagaraFunctionLibrary.h"
#include "TimerManager.h"

static bool IsNearAny(const TArray<FVector>& places, const FVector& place)
{
	constexpr double SamePillar = 200;
	return places.ContainsByPredicate(
		[&place](const FVector& other) { return FVector::DistSquared(other, place) < FMath::Square(SamePillar); });
}

void AQPGasPillarCloud::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPGasPillarCloud, mRemovedWorldLocations);
}

void AQPGasPillarCloud::BeginPlay()
{
	Super::BeginPlay();
	if (GetNetMode() != NM_DedicatedServer)
	{
		UpdateNiagaraSystems();
		UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
	}
}

void AQPGasPillarCloud::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	RemoveEffect();
	if (GetNetMode() != NM_DedicatedServer)
	{
		UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	}
}

void AQPGasPillarCloud::GainedSignificance_Implementation()
{
	mIsSignificant = true;
	if (mNiagaraComponent)
	{
		mNiagaraComponent->Activate(true);
	}
}

void AQPGasPillarCloud::LostSignificance_Implementation()
{
	mIsSignificant = false;
	if (mNiagaraComponent)
	{
		mNiagaraComponent->Deactivate();
	}
}

void AQPGasPillarCloud::NotifyGasPillarDestroyed(const AQPGasPillar* pillar)
{
	const FVector place = pillar->GetActorLocation() + FVector(0, 0, pillar->GetEffectHeightOffset());
	if (!HasAuthority() || IsNearAny(mRemovedWorldLocations, place))
	{
		return;
	}
	FlushNetDormancy();
	for (const FVector& location : mProximityPillarWorldLocations)
	{
		if (IsNearAny({location}, place))
		{
			mRemovedWorldLocations.Add(location);
			if (!Exchange(mHasPendingRefreshOfSystems, true))
			{
				GetWorldTimerManager().SetTimerForNextTick(this, &AQPGasPillarCloud::UpdateNiagaraSystems);
			}
		}
	}
	ForceNetUpdate();
}

void AQPGasPillarCloud::CalculateRemainingPillarLocations()
{
	mRemainingRelevantWorldLocations = mProximityPillarWorldLocations.FilterByPredicate(
		[this](const FVector& location) { return !IsNearAny(mRemovedWorldLocations, location); });
}

void AQPGasPillarCloud::RemoveEffect()
{
	if (UNiagaraComponent* const effect = Exchange(mNiagaraComponent, nullptr))
	{
		effect->DestroyInstance();
		effect->DestroyComponent();
	}
}

void AQPGasPillarCloud::UpdateNiagaraSystems()
{
	mHasPendingRefreshOfSystems = false;
	CalculateRemainingPillarLocations();
	if (mRemainingRelevantWorldLocations.IsEmpty())
	{
		RemoveEffect();
		OnAllLocationsRemoved();
		return;
	}
	if (!mNiagaraComponent)
	{
		mNiagaraComponent = UNiagaraFunctionLibrary::SpawnSystemAtLocation(this, mLongRangeNiagaraSystem, GetActorLocation(),
			FRotator::ZeroRotator, FVector::OneVector, false, false, ENCPoolMethod::None, false);
		if (!mNiagaraComponent)
		{
			return;
		}
		mNiagaraComponent->SetAllowScalability(false);
		if (mIsSignificant)
		{
			mNiagaraComponent->Activate();
		}
	}
	TArray<FVector> places;
	for (const FVector& location : mRemainingRelevantWorldLocations)
	{
		places.Add(GetActorTransform().InverseTransformPosition(location) + FVector(0, 0, mGlobalEffectZOffset));
	}
	UNiagaraDataInterfaceArrayFunctionLibrary::SetNiagaraArrayVector(mNiagaraComponent, TEXT("GasCloudLocations"), places);
	mNiagaraComponent->SetVariableFloat(TEXT("NumPillarsInRegion"), float(places.Num()));
}
