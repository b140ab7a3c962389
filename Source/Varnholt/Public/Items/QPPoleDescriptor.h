#pragma once

#include "Buildables/QPPoleHeightMesh.h"
#include "Items/QPBuildingDescriptor.h"
#include "QPPoleDescriptor.generated.h"

/** Stands for a pole, which has a mesh for each of several heights. */
UCLASS()
class VARNHOLT_API UQPPoleDescriptor : public UQPBuildingDescriptor
{
	GENERATED_BODY()
public:
	/** Replaces what the array held. */
	UFUNCTION(BlueprintPure)
	static void GetHeightMeshes(TSubclassOf<UQPPoleDescriptor> inClass, TArray<FPoleHeightMesh>& out_heightMeshes);
	static int32 NumHeightMeshes(TSubclassOf<UQPPoleDescriptor> inClass);
	/** The nearest in height; of two as near, the first. Empty when there are none. */
	static FPoleHeightMesh FindBestHeightMesh(TSubclassOf<UQPPoleDescriptor> inClass, float height);

	// By these tags the pole knows its own parts.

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
