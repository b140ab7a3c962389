#include "Items/QPPoleDescriptor.h"

#include "Common/QPClassDefaults.h"

const FName UQPPoleDescriptor::mPoleMeshComponentTag = TEXT("PoleMesh");
const FName UQPPoleDescriptor::mPoleHeightComponentTag = TEXT("PoleHeight");
const FName UQPPoleDescriptor::mPoleTopMeshComponentTag = TEXT("PoleTopMesh");

void UQPPoleDescriptor::GetHeightMeshes(TSubclassOf<UQPPoleDescriptor> inClass, TArray<FPoleHeightMesh>& out_heightMeshes)
{
	const UQPPoleDescriptor* const pole = FindClassDefaultsOrWarn(inClass, TEXT("QPPoleDescriptor::GetHeightMeshes"));
	out_heightMeshes = pole ? pole->mHeightMeshes : TArray<FPoleHeightMesh>();
}

int32 UQPPoleDescriptor::NumHeightMeshes(TSubclassOf<UQPPoleDescriptor> inClass)
{
	const UQPPoleDescriptor* const pole = FindClassDefaultsOrWarn(inClass, TEXT("QPPoleDescriptor::NumHeightMeshes"));
	return pole ? pole->mHeightMeshes.Num() : INDEX_NONE;
}

FPoleHeightMesh UQPPoleDescriptor::FindBestHeightMesh(TSubclassOf<UQPPoleDescriptor> inClass, float height)
{
	const UQPPoleDescriptor* const pole = FindClassDefaultsOrWarn(inClass, TEXT("QPPoleDescriptor::FindBestHeightMesh"));
	const FPoleHeightMesh* best = nullptr;
	if (pole)
	{
		for (const FPoleHeightMesh& mesh : pole->mHeightMeshes)
		{
			if (!best || FMath::Abs(mesh.Height - height) < FMath::Abs(best->Height - height))
			{
				best = &mesh;
			}
		}
	}
	return best ? *best : FPoleHeightMesh();
}
