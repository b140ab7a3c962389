#pragma once

#include "Components/SplineComponent.h"
#include "QPSplineComponent.generated.h"

class UBoxComponent;
class UMaterialInterface;
class USplineMeshComponent;
class UStaticMesh;

/** A curve that dresses itself: meshes all along it and, if wanted, boxes to run into. For roads and bridges. */
UCLASS()
class VARNHOLT_API UQPSplineComponent : public USplineComponent
{
	GENERATED_BODY()
public:
	/** Call it whenever the curve has changed. */
	UFUNCTION(BlueprintCallable)
	void UpdateSplineMeshes();
	/** For every slot of every mesh. */
	UFUNCTION(BlueprintCallable)
	void SetOverrideMaterial(UMaterialInterface* material);
	/** A twin of each mesh that only outlines see. Decided before registration. */
	void SetAdditionalCustomDepthPass(bool enabled);

	UStaticMesh* GetSplineMesh() const { return mSplineMesh; }
	float GetSplineMeshLength() const { return mSplineMeshLength; }
	USplineMeshComponent* GetMesh(int32 index) const;
	int32 GetNumberOfMeshes() const { return mSplineMeshComponents.Num(); }
	int32 GetNumberOfCollisionShapes() const { return mSplineCollisionComponents.Num(); }
	UBoxComponent* GetCollisionShapeAt(int32 index) const { return mSplineCollisionComponents[index]; }
	/** Nothing is drawn here. */
	UFUNCTION(BlueprintPure)
	void DrawDebugSpline(FColor color1, FColor color2, float thickness) const {}

protected:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mSplineMesh;
	/** About how long each mesh gets. */
	UPROPERTY(EditDefaultsOnly)
	float mSplineMeshLength = 100.f;
	UPROPERTY(EditDefaultsOnly)
	bool mGenerateCollisions = false;
	/** About how far apart the boxes are. */
	UPROPERTY(EditDefaultsOnly)
	float mCollisionSpacing = 100.f;
	UPROPERTY(EditDefaultsOnly)
	FVector mCollisionExtent = FVector::OneVector;
	/** As the curve sees it. */
	UPROPERTY(EditDefaultsOnly)
	FVector mCollisionOffset = FVector::ZeroVector;

private:
	USplineMeshComponent* CreateSplineMeshComponent();
	void AddSegmentMesh();
	void ApplyOverrideMaterial(USplineMeshComponent* mesh) const;
	/** A static curve gets its boxes once. */
	void GenerateSplineCollisions();
	void GenerateCollisionIdx(int32 index, float splineLength, int32 numBoxes);

	UPROPERTY()
	TObjectPtr<UMaterialInterface> mOverrideMaterial;
	UPROPERTY()
	TArray<TObjectPtr<USplineMeshComponent>> mSplineMeshComponents;
	/** As many as there are meshes, or none. */
	UPROPERTY()
	TArray<TObjectPtr<USplineMeshComponent>> mCustomDepthSplineMeshComponents;
	UPROPERTY()
	TArray<TObjectPtr<UBoxComponent>> mSplineCollisionComponents;
	bool mAdditionalCustomDepthPass = false;
};
