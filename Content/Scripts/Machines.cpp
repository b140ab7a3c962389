// What machines look like, and what power poles lead on.

#include "Buildables/QPBuildable.h"
#include "Components/StaticMeshComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Engine/StaticMesh.h"
#include "Power/QPPowerConnectionComponent.h"

namespace
{
	/** Its main mesh has the places where a boosted machine glows. */
	const FScriptBodyRegistration GlowingMesh(TEXT("Machines.GlowingMesh"),
		MakeScriptBody(
			[](AQPBuildable* self, UStaticMesh*& out_mesh, FTransform& out_transform)
			{
				const UStaticMeshComponent* const mesh = self->FindComponentByClass<UStaticMeshComponent>();
				out_mesh = mesh ? mesh->GetStaticMesh() : nullptr;
				out_transform = mesh ? mesh->GetRelativeTransform() : FTransform::Identity;
			}));

	/** Those with wires at two ends lead power from one to the other. */
	const FScriptBodyRegistration JoinEnds(
		TEXT("Poles.JoinEnds"), MakeScriptBody(
									[](AQPBuildable* self)
									{
										TArray<UQPPowerConnectionComponent*> ends;
										self->GetComponents(ends);
										for (int32 index = 1; self->HasAuthority() && index < ends.Num(); ++index)
										{
											ends[index]->AddHiddenConnection(ends[0]);
										}
									}));
}
