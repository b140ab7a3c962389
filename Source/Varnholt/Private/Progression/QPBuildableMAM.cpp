#include "Progression/QPBuildableMAM.h"

#include "Buildables/QPSignificantNetworkRCO.h"
#include "Framework/QPBlueprintFunctionLibrary.h"

void AQPBuildableMAM::BeginPlay()
{
	Super::BeginPlay();
	if (AQPResearchManager* const research = AQPResearchManager::Get(GetWorld()))
	{
		research->ResearchStateChangedDelegate.AddUniqueDynamic(this, &AQPBuildableMAM::OnResearchStateChanged);
		research->ResearchResultsClaimedDelegate.AddUniqueDynamic(this, &AQPBuildableMAM::OnResearchClaimed);
		ResearchStateChanged(research->GetCurrentResearchState());
		if (HasAuthority())
		{
			research->OnBuildingBuiltGlobal(this);
		}
	}
	UQPBlueprintFunctionLibrary::AddGainSignificanceObjectToSignificanceManager(this, this, GetSignificanceRange());
}

void AQPBuildableMAM::EndPlay(const EEndPlayReason::Type reason)
{
	UQPBlueprintFunctionLibrary::RemoveGainSignificanceObjectFromSignificanceManager(this, this);
	if (AQPResearchManager* const research = AQPResearchManager::Get(GetWorld()))
	{
		research->ResearchStateChangedDelegate.RemoveAll(this);
		research->ResearchResultsClaimedDelegate.RemoveAll(this);
	}
	Super::EndPlay(reason);
}

void AQPBuildableMAM::GainedSignificance_Implementation()
{
	if (!Exchange(mIsSignificant, true))
	{
		UQPSignificantNetworkRCO::SetDecorationsNear(this, true);
	}
}

void AQPBuildableMAM::LostSignificance_Implementation()
{
	if (Exchange(mIsSignificant, false))
	{
		UQPSignificantNetworkRCO::SetDecorationsNear(this, false);
	}
}
