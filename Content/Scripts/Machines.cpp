// What machines look like.

#include "Buildables/QPBuildable.h"
#include "Components/StaticMeshComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Engine/StaticMesh.h"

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
}
