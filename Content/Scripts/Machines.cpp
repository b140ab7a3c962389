// Meshes of boosted machines, and power poles.

#include "Buildables/QPBuildable.h"
#include "Components/StaticMeshComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Engine/StaticMesh.h"
#include "Power/QPPowerConnectionComponent.h"

namespace
{
	/** Returns the main mesh, which contains the parts that glow on a boosted machine. */
	const FScriptBodyRegistration GlowingMesh(TEXT("Machines.GlowingMesh"),
		MakeScriptBody(
			[](AQPBuildable* self, UStaticMesh*& out_mesh, FTransform& out_transform)
			{
				const UStaticMeshComponent* const mesh = self->FindComponentByClass<UStaticMeshComponent>();
				out_mesh = mesh ? mesh->GetStaticMesh() : nullptr;
				out_transform = mesh ? mesh->GetRelativeTransform() : FTransform::Identity;
			}));

	/** Connects the two sides of a power pole, so that power passes between their wires. */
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
