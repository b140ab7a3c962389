#include "Holograms/Logistics/QPPassthroughPipeBaseHologram.h"

#include "Components/StaticMeshComponent.h"
#include "Pipes/QPBuildablePassthroughBase.h"
#include "Pipes/QPPipeConnectionComponentBase.h"

void AQPPassthroughPipeBaseHologram::RebuildMeshesAndUpdateClearance()
{
	Super::RebuildMeshesAndUpdateClearance();
	const AQPBuildablePassthroughBase* const hole = GetDefaultBuildable<AQPBuildablePassthroughBase>();
	if (!hole || mMeshComponents.IsEmpty())
	{
		return;
	}
	// Connection0 is at the upper cap, which is the last mesh.
	const FVector inset = hole->GetEndCapTranslation();
	const FRotator up = hole->GetEndCapRotation();
	ForEachComponent<UQPPipeConnectionComponentBase>(false,
		[&](UQPPipeConnectionComponentBase* connection)
		{
			if (connection->GetName() == TEXT("Connection0"))
			{
				connection->SetRelativeLocationAndRotation(mMeshComponents.Last()->GetRelativeLocation() - inset, up);
			}
			else if (connection->GetName() == TEXT("Connection1"))
			{
				connection->SetRelativeLocationAndRotation(
					mMeshComponents[0]->GetRelativeLocation() + inset, (-up.Vector()).Rotation());
			}
		});
}
