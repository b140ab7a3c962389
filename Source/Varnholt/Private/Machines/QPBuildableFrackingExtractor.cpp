#include "Machines/QPBuildableFrackingExtractor.h"

#include "Machines/QPBuildableFrackingActivator.h"
#include "Resources/QPResourceNodeFrackingCore.h"

AQPBuildableFrackingExtractor::AQPBuildableFrackingExtractor(const FObjectInitializer& initializer) : Super(initializer)
{
	mRestrictToNodeType = AQPResourceNodeFrackingSatellite::StaticClass();
}

void AQPBuildableFrackingExtractor::OnExtractableResourceSet()
{
	Super::OnExtractableResourceSet();
	// A damaged save may name another resource.
	if (auto* const satellite = Cast<AQPResourceNodeFrackingSatellite>(mExtractableResource.GetObject()))
	{
		mSatelliteNode = satellite;
		satellite->SetExtractor(this);
	}
}

const AQPBuildableFrackingActivator* AQPBuildableFrackingExtractor::GetActivator() const
{
	const AQPResourceNodeFrackingCore* const core = mSatelliteNode.IsValid() ? mSatelliteNode->GetCore() : nullptr;
	return IsValid(core) ? core->GetActivator() : nullptr;
}

// Called on the worker threads of the factory tick

bool AQPBuildableFrackingExtractor::Factory_HasPower() const
{
	return mSatelliteNode.IsValid() && mSatelliteNode->GetState() == EFrackingSatelliteState::FSS_Active;
}

bool AQPBuildableFrackingExtractor::CanProduce_Implementation() const
{
	return HasPower() && GetActivator() && Super::CanProduce_Implementation();
}

void AQPBuildableFrackingExtractor::CalculatePendingPotential()
{
	if (const AQPBuildableFrackingActivator* const activator = GetActivator())
	{
		CopyPendingPotential(*activator);
	}
}

void AQPBuildableFrackingExtractor::Factory_StartProducing()
{
	CalculatePendingPotential();
	Super::Factory_StartProducing();
}

void AQPBuildableFrackingExtractor::Factory_ProductionCycleCompleted(float overProductionRate)
{
	CalculatePendingPotential();
	Super::Factory_ProductionCycleCompleted(overProductionRate);
}
