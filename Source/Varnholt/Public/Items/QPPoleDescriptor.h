#pragma once

#include "Buildables/QPPoleHeightMesh.h"
#include "Items/QPBuildingDescriptor.h"
#include "QPPoleDescriptor.generated.h"

/** Represents a pole with a mesh for each of several heights. */
UCLASS()
class VARNHOLT_API UQPPoleDescriptor : public UQPBuildingDescriptor
{
	GENERATED_BODY()
public:
	/** Replaces the content of the array. */
	UFUNCTION(BlueprintPure)
	static void GetHeightMeshes(TSubclassOf<UQPPoleDescriptor> inClass, TArray<FPoleHeightMesh>& out_heightMeshes);
	static int32 NumHeightMeshes(TSubclassOf<UQPPoleDescriptor> inClass);
	/** Returns the mesh with the nearest height. If two are equally near, the first one. Empty if there is none. */
	static FPoleHeightMesh FindBestHeightMesh(TSubclassOf<UQPPoleDescriptor> inClass, float height);

	// Tags by which the pole finds its own components

	static FName GetPoleMeshComponentTag() { return mPoleMeshComponentTag; }
	static FName GetPoleHeightComponentTag() { return mPoleHeightComponentTag; }
	static FName GetPoleTopMeshComponentTag() { return mPoleTopMeshComponentTag; }

protected:
	UPROPERTY(EditDefaultsOnly)
	TArray<FPoleHeightMesh> mHeightMeshes;

private:
	static const FName mPoleMeshComponentTag;
	static const FName mPoleHeightComponentTag;
	static const FName mPoleTopMeshComponentTag;
};
