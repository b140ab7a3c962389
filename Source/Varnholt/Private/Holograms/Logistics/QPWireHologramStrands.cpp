// Meshes of the wire's strands

#include "Components/StaticMeshComponent.h"
#include "Holograms/Logistics/QPWireHologram.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "VarnholtLog.h"

void AQPWireHologram::PostHologramPlacement(const FHitResult& hitResult)
{
	Super::PostHologramPlacement(hitResult);
	if (mUpgradeTarget || IsPlacingSecondEnd())
	{
		StretchWires(mConnections[1]);
	}
	UpdateWireMeshes();
}

void AQPWireHologram::StretchWires(const UQPCircuitConnectionComponent* end)
{
	if (!IsValid(end) || !IsValid(mConnections[0].Get()))
	{
		for (FWireInstance& instance : mWireInstances)
		{
			instance.Locations[1] = GetActorLocation();
		}
		return;
	}
	TArray<FWireInstance> strands;
	AQPBuildableWire::CreateWireInstancesBetweenConnections(
		strands, mConnections[0], end, RootComponent->GetComponentTransform());
	while (mWireInstances.Num() < strands.Num())
	{
		mWireInstances.AddDefaulted();
	}
	for (int32 index = 0; index < mWireInstances.Num(); ++index)
	{
		const bool isInUse = strands.IsValidIndex(index);
		if (isInUse)
		{
			strands[index].WireMesh = mWireInstances[index].WireMesh;
			mWireInstances[index] = strands[index];
		}
		if (IsValid(mWireInstances[index].WireMesh.Get()))
		{
			mWireInstances[index].WireMesh->SetActive(isInUse);
			mWireInstances[index].WireMesh->SetVisibility(isInUse);
		}
	}
}

void AQPWireHologram::UpdateWireMeshes()
{
	bool hasNewMeshes = false;
	for (FWireInstance& instance : mWireInstances)
	{
		if (!IsValid(instance.WireMesh.Get()))
		{
			instance.WireMesh = CreateNewWireMesh();
			hasNewMeshes = true;
		}
		AQPBuildableWire::UpdateWireInstanceMesh(instance);
	}
	if (hasNewMeshes)
	{
		OnRep_PlacementMaterialState();
	}
}

UStaticMeshComponent* AQPWireHologram::CreateNewWireMesh()
{
	const AQPBuildableWire* const wire = Cast<AQPBuildableWire>(mBuildClass.GetDefaultObject());
	if (!wire)
	{
		UE_LOG(LogHologram, Error, TEXT("AQPWireHologram::CreateNewWireMesh - Failed to create wire mesh."));
		return nullptr;
	}
	UStaticMeshComponent* const mesh = NewObject<UStaticMeshComponent>(this);
	mesh->SetMobility(EComponentMobility::Movable);
	mesh->SetupAttachment(RootComponent);
	mesh->SetStaticMesh(wire->GetWireMesh());
	SetupPreviewMesh(mesh);
	return mesh;
}
