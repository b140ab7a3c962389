#include "Machines/QPBuildableFrackingActivator.h"

#include "Inventory/QPInventoryLibrary.h"
#include "Machines/QPBuildableFrackingExtractor.h"
#include "Net/Replication.h"
#include "Power/QPPowerInfoComponent.h"
#include "Resources/QPResourceNodeFrackingCore.h"
#include "Resources/QPResourceNodeFrackingSatellite.h"
#include "VarnholtLog.h"

AQPBuildableFrackingActivator::AQPBuildableFrackingActivator(const FObjectInitializer& initializer) : Super(initializer)
{
	mTryFindMissingResource = true;
	mCanEverMonitorProductivity = false;
	mRestrictToNodeType = AQPResourceNodeFrackingCore::StaticClass();
}

void AQPBuildableFrackingActivator::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableFrackingActivator, mSatelliteNodeCount);
	DOREPLIFETIME(AQPBuildableFrackingActivator, mConnectedExtractorCount);
	DOREPLIFETIME(AQPBuildableFrackingActivator, mDefaultPotentialExtractionPerMinute);
}

void AQPBuildableFrackingActivator::OnExtractableResourceSet()
{
	Super::OnExtractableResourceSet();
	// A damaged save may name another resource.
	if (auto* const core = Cast<AQPResourceNodeFrackingCore>(mExtractableResource.GetObject()))
	{
		mCoreNode = core;
		core->SetActivator(this);
	}
}

void AQPBuildableFrackingActivator::Destroyed()
{
	if (HasAuthority() && mCoreNode.IsValid())
	{
		mCoreNode->Factory_SetSatellitesActive(false);
	}
	Super::Destroyed();
}

// Extractors and expected output

void AQPBuildableFrackingActivator::OnExtractorSet()
{
	if (HasAuthority() && mCoreNode.IsValid())
	{
		CalculateConnectedExtractorCount();
	}
}

void AQPBuildableFrackingActivator::CalculateConnectedExtractorCount()
{
	TArray<AQPResourceNodeFrackingSatellite*> satellites;
	mCoreNode->GetSatellites(satellites);
	int32 count = 0;
	for (const AQPResourceNodeFrackingSatellite* const satellite : satellites)
	{
		count += satellite->GetExtractor() != nullptr;
	}
	if (count != mConnectedExtractorCount)
	{
		mConnectedExtractorCount = count;
		MarkChanged(mConnectedExtractorCount);
		OnRep_ConnectedExtractorCount();
	}
}

void AQPBuildableFrackingActivator::CalculateDefaultPotentialExtractionPerMinute()
{
	const AQPBuildableFrackingExtractor* const extractor = mExtractorClass.GetDefaultObject();
	if (!extractor)
	{
		UE_LOG(LogFactory, Warning, TEXT("%s has no mExtractorClass, so it cannot tell what its well gives."),
			*GetClass()->GetPathName());
		return;
	}
	TArray<AQPResourceNodeFrackingSatellite*> satellites;
	mCoreNode->GetSatellites(satellites);
	float perMinute = 0;
	for (const AQPResourceNodeFrackingSatellite* const satellite : satellites)
	{
		perMinute += 60 / (satellite->GetExtractionSpeedMultiplier() * extractor->GetDefaultExtractCycleTime()) *
					 UQPInventoryLibrary::GetAmountConvertedByForm(
						 extractor->GetNumExtractedItemsPerCycle(), satellite->GetResourceForm());
	}
	if (perMinute != mDefaultPotentialExtractionPerMinute)
	{
		mDefaultPotentialExtractionPerMinute = perMinute;
		MarkChanged(mDefaultPotentialExtractionPerMinute);
	}
}

// Potential, which is the speed of the machine

void AQPBuildableFrackingActivator::SetPendingPotential(float newPendingPotential)
{
	Super::SetPendingPotential(newPendingPotential);
	if (GetCurrentPotential() == GetPendingPotential())
	{
		return;
	}
	SetCurrentPotential(GetPendingPotential());
	if (IsProducing())
	{
		RecalculateProducingPowerConsumption();
	}
}

void AQPBuildableFrackingActivator::OnRep_CurrentPotential()
{
	Super::OnRep_CurrentPotential();
	CurrentPotentialChangedDelegate.Broadcast(GetCurrentPotential());
}

// Activating the satellites, called on the worker threads of the factory tick

bool AQPBuildableFrackingActivator::AreAllNodesActivated() const
{
	return !mCoreNode->Native_GetSatellites().ContainsByPredicate(
		[](const TWeakObjectPtr<AQPResourceNodeFrackingSatellite>& satellite)
		{ return satellite.IsValid() && satellite->GetState() == EFrackingSatelliteState::FSS_Untouched; });
}

void AQPBuildableFrackingActivator::Factory_StartProducing()
{
	Super::Factory_StartProducing();
	if (mSatelliteActivationComplete || !mCoreNode.IsValid())
	{
		return;
	}
	mSatelliteActivationComplete = AreAllNodesActivated();
	if (!mSatelliteActivationComplete && mActivationStartupTimer == 0)
	{
		mActivationStartupTimer = mActivationStartupTime;
	}
}

void AQPBuildableFrackingActivator::Factory_TickProducing(float dt)
{
	Super::Factory_TickProducing(dt);
	AQPResourceNodeFrackingCore* const core = mCoreNode.Get();
	if (!core)
	{
		return;
	}
	if (mSatelliteNodeCount == 0 && !core->Native_GetSatellites().IsEmpty())
	{
		mSatelliteNodeCount = core->Native_GetSatellites().Num();
		ScheduleTaskOnMainThread(
			[this]
			{
				if (mCoreNode.IsValid())
				{
					CalculateConnectedExtractorCount();
					CalculateDefaultPotentialExtractionPerMinute();
					MarkChanged(mSatelliteNodeCount);
				}
			});
	}
	if (!mSatelliteActivationComplete)
	{
		mActivationStartupTimer -= dt;
		if (mActivationStartupTimer > 0)
		{
			return;
		}
		mSatelliteActivationComplete = true;
	}
	core->Factory_SetSatellitesActive(true);
}

void AQPBuildableFrackingActivator::Factory_StopProducing()
{
	Super::Factory_StopProducing();
	if (mCoreNode.IsValid())
	{
		mCoreNode->Factory_SetSatellitesActive(false);
	}
}
