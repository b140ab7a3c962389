#include "Resources/QPResourceNodeFrackingSatellite.h"

#include "Async/Async.h"
#include "Machines/QPBuildableFrackingActivator.h"
#include "Machines/QPBuildableFrackingExtractor.h"
#include "Net/Replication.h"
#include "Resources/QPResourceNodeFrackingCore.h"

AQPResourceNodeFrackingSatellite::AQPResourceNodeFrackingSatellite()
{
	mResourceNodeType = EResourceNodeType::FrackingSatellite;
	mDoSpawnParticle = false;
	mCanPlacePortableMiner = false;
}

void AQPResourceNodeFrackingSatellite::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPResourceNodeFrackingSatellite, mState);
}

void AQPResourceNodeFrackingSatellite::OnConstruction(const FTransform& transform)
{
	Super::OnConstruction(transform);
	if (!IsValid(mCore))
	{
		WarnWithoutCore();
	}
}

void AQPResourceNodeFrackingSatellite::BeginPlay()
{
	Super::BeginPlay();
	mPreviousState = mState;
	mIsToldToBeActive = mState == EFrackingSatelliteState::FSS_Active;
	if (IsValid(mCore))
	{
		mCore->RegisterSatellite(this);
	}
	else
	{
		WarnWithoutCore();
	}
}

void AQPResourceNodeFrackingSatellite::WarnWithoutCore() const
{
	UE_LOG(LogTemp, Error, TEXT("Fracking satellite %s has no core"), *GetName());
}

void AQPResourceNodeFrackingSatellite::Factory_SetActive(bool active)
{
	if (Exchange(mIsToldToBeActive, active) != active)
	{
		AsyncTask(ENamedThreads::GameThread,
			[self = TWeakObjectPtr<AQPResourceNodeFrackingSatellite>(this), active]
			{
				if (AQPResourceNodeFrackingSatellite* const satellite = self.Get())
				{
					satellite->SetActive(active);
				}
			});
	}
}

void AQPResourceNodeFrackingSatellite::SetActive(bool active)
{
	mIsToldToBeActive = active;
	const EFrackingSatelliteState state = active ? EFrackingSatelliteState::FSS_Active : EFrackingSatelliteState::FSS_Inactive;
	if (state != mState && (active || mState != EFrackingSatelliteState::FSS_Untouched))
	{
		mState = state;
		FlushNetDormancy();
		OnRep_State();
	}
}

void AQPResourceNodeFrackingSatellite::OnRep_State()
{
	if (HasActorBegunPlay())
	{
		const EFrackingSatelliteState previous = Exchange(mPreviousState, mState);
		OnStateChanged_Native(
			mState, previous == EFrackingSatelliteState::FSS_Untouched && mState == EFrackingSatelliteState::FSS_Active);
	}
}

void AQPResourceNodeFrackingSatellite::OnStateChanged_Native(EFrackingSatelliteState newState, bool isFirstActivation)
{
	OnStateChanged(newState, isFirstActivation);
	if (AQPBuildableFrackingExtractor* const extractor = GetExtractor())
	{
		extractor->OnNodeStateChanged_Native(newState);
	}
	mDoSpawnParticle = newState == EFrackingSatelliteState::FSS_Active && !IsOccupied();
	UpdateHighlightParticleSystem();
}

AQPBuildableFrackingExtractor* AQPResourceNodeFrackingSatellite::GetExtractor() const
{
	return mExtractor.Get();
}

void AQPResourceNodeFrackingSatellite::SetExtractor(AQPBuildableFrackingExtractor* extractor)
{
	mExtractor = extractor;
	if (!IsValid(mCore))
	{
		WarnWithoutCore();
	}
	else if (AQPBuildableFrackingActivator* const activator = mCore->GetActivator())
	{
		activator->OnExtractorSet();
	}
}

void AQPResourceNodeFrackingSatellite::SetIsOccupied(bool occupied)
{
	Super::SetIsOccupied(occupied);
	if (!occupied)
	{
		SetExtractor(nullptr);
	}
}

void AQPResourceNodeFrackingSatellite::OnRep_IsOccupied()
{
	Super::OnRep_IsOccupied();
	if (IsValid(mCore))
	{
		mCore->OnSatelliteIsOccupiedChanged(this);
	}
}
