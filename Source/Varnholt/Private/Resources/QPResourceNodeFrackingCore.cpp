#include "Resources/QPResourceNodeFrackingCore.h"

#include "Machines/QPBuildableFrackingActivator.h"
#include "Map/QPActorRepresentationManager.h"
#include "Resources/QPResourceNodeFrackingSatellite.h"

void AQPResourceNodeFrackingCore::EndPlay(const EEndPlayReason::Type reason)
{
	mSatellites.Empty();
	Super::EndPlay(reason);
}

void AQPResourceNodeFrackingCore::RegisterSatellite(AQPResourceNodeFrackingSatellite* satellite)
{
	// Removes satellites that no longer exist. When a part of the world is loaded again, its satellites are new actors.
	mSatellites.RemoveAll([](const TWeakObjectPtr<AQPResourceNodeFrackingSatellite>& known) { return !known.IsValid(); });
	mSatellites.Add(satellite);
}

void AQPResourceNodeFrackingCore::GetSatellites(TArray<AQPResourceNodeFrackingSatellite*>& out_satellites) const
{
	for (const TWeakObjectPtr<AQPResourceNodeFrackingSatellite>& satellite : mSatellites)
	{
		if (satellite.IsValid())
		{
			out_satellites.Add(satellite.Get());
		}
	}
}

int32 AQPResourceNodeFrackingCore::GetNumOccupiedSatellites(int32& out_total) const
{
	out_total = mSatellites.Num();
	int32 numOccupied = 0;
	for (const TWeakObjectPtr<AQPResourceNodeFrackingSatellite>& satellite : mSatellites)
	{
		numOccupied += satellite.IsValid() && satellite->IsOccupied();
	}
	return numOccupied;
}

bool AQPResourceNodeFrackingCore::IsAllSatellitesOccupied() const
{
	return !mSatellites.ContainsByPredicate([](const TWeakObjectPtr<AQPResourceNodeFrackingSatellite>& satellite)
		{ return satellite.IsValid() && !satellite->IsOccupied(); });
}

void AQPResourceNodeFrackingCore::OnSatelliteIsOccupiedChanged(AQPResourceNodeFrackingSatellite*)
{
	if (AQPActorRepresentationManager* const manager = AQPActorRepresentationManager::Get(this))
	{
		manager->UpdateRepresentationOfActor(this);
	}
}

void AQPResourceNodeFrackingCore::Factory_SetSatellitesActive(bool active)
{
	for (const TWeakObjectPtr<AQPResourceNodeFrackingSatellite>& satellite : mSatellites)
	{
		if (satellite.IsValid())
		{
			satellite->Factory_SetActive(active);
		}
	}
}

AQPBuildableFrackingActivator* AQPResourceNodeFrackingCore::GetActivator() const
{
	return mActivator.Get();
}

void AQPResourceNodeFrackingCore::SetActivator(AQPBuildableFrackingActivator* activator)
{
	mActivator = activator;
}
