#pragma once

#include "Components/SceneComponent.h"
#include "QPSignPixelInstanceManager.generated.h"

class AQPBuildablePixelSign;
class UHierarchicalInstancedStaticMeshComponent;
class UStaticMesh;

/** Draws the pixels of all signs whose pixels have the same size, as instances of one mesh. */
UCLASS()
class VARNHOLT_API UQPSignPixelInstanceManager : public USceneComponent
{
	GENERATED_BODY()
public:
	/** The pixels of one sign. Must stay at the same address as long as the sign is drawn. */
	struct FSignHandle
	{
		/** Current instance index of each pixel. */
		TArray<int32> Instances;
	};

	/** Creates the pixels of a sign, which are black at first. All signs use the mesh of the first sign. */
	void AddPixelSign(AQPBuildablePixelSign* sign);
	void RemovePixelSign(FSignHandle& handle);
	void SetColorDataForPixelIndex(const FSignHandle& handle, int32 pixelIndex, const FLinearColor& color);

	UHierarchicalInstancedStaticMeshComponent* GetInstanceComponent() const { return mInstanceComponent; }

private:
	void CreateHierarchicalInstancingComponent(UStaticMesh* mesh);
	void CreateInstancesForSign(AQPBuildablePixelSign* sign);
	void OnInstanceMoved(int32 oldIndex, int32 newIndex);

	struct FPixel
	{
		FSignHandle* Sign = nullptr;
		int32 Index = 0;
	};

	UPROPERTY()
	TObjectPtr<UHierarchicalInstancedStaticMeshComponent> mInstanceComponent;
	/** Pixels by instance index. */
	TArray<FPixel> mPixels;
};
