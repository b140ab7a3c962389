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
	/** A sign keeps it in one place for as long as it is drawn. */
	struct FSignHandle
	{
		/** The instance of each pixel, now. */
		TArray<int32> Instances;
	};

	/** The first one says what a pixel looks like. All pixels are black. */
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
	/** In the order of the instances. */
	TArray<FPixel> mPixels;
};
