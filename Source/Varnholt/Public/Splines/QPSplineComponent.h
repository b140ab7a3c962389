#pragma once

#include "Components/SplineComponent.h"
#include "QPSplineComponent.generated.h"

class UBoxComponent;
class UMaterialInterface;
class USplineMeshComponent;
class UStaticMesh;

/** Spline that creates its own meshes and, optionally, collision boxes. Used for roads and bridges. */
UCLASS()
class VARNHOLT_API UQPSplineComponent : public USplineComponent
{
	GENERATED_BODY()
public:
	/** Has to be called after each change of the spline. */
	UFUNCTION(BlueprintCallable)
	void UpdateSplineMeshes();
	/** Replaces the materials in all slots of all meshes. */
	UFUNCTION(BlueprintCallable)
	void SetOverrideMaterial(UMaterialInterface* material);
	/** Adds a second mesh to each spline mesh, which only writes custom depth for outlines. Call before registration. */
	void SetAdditionalCustomDepthPass(bool enabled);

	UStaticMesh* GetSplineMesh() const { return mSplineMesh; }
	float GetSplineMeshLength() const { return mSplineMeshLength; }
	USplineMeshComponent* GetMesh(int32 index) const;
	int32 GetNumberOfMeshes() const { return mSplineMeshComponents.Num(); }
	int32 GetNumberOfCollisionShapes() const { return mSplineCollisionComponents.Num(); }
	UBoxComponent* GetCollisionShapeAt(int32 index) const { return mSplineCollisionComponents[index]; }
	/** Has no effect, because there is no debug drawing. */
	UFUNCTION(BlueprintPure)
	void DrawDebugSpline(FColor color1, FColor color2, float thickness) const {}

protected:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mSplineMesh;
	/** Approximate length of each mesh, in cm */
	UPROPERTY(EditDefaultsOnly)
	float mSplineMeshLength = 100.f;
	UPROPERTY(EditDefaultsOnly)
	bool mGenerateCollisions = false;
	/** Approximate distance between the collision boxes, in cm */
	UPROPERTY(EditDefaultsOnly)
	float mCollisionSpacing = 100.f;
	UPROPERTY(EditDefaultsOnly)
	FVector mCollisionExtent = FVector::OneVector;
	/** In the spline's space */
	UPROPERTY(EditDefaultsOnly)
	FVector mCollisionOffset = FVector::ZeroVector;

private:
	USplineMeshComponent* CreateSplineMeshComponent();
	void AddSegmentMesh();
	void ApplyOverrideMaterial(USplineMeshComponent* mesh) const;
	/** Creates the collision boxes, or moves them to the current shape of the spline. The boxes of a static spline never move. */
	void GenerateSplineCollisions();
	void GenerateCollisionIdx(int32 index, float splineLength, int32 numBoxes);

	UPROPERTY()
	TObjectPtr<UMaterialInterface> mOverrideMaterial;
	UPROPERTY()
	TArray<TObjectPtr<USplineMeshComponent>> mSplineMeshComponents;
	/** For each spline mesh, an additional mesh that only writes custom depth. Empty if the additional pass is disabled. */
	UPROPERTY()
	TArray<TObjectPtr<USplineMeshComponent>> mCustomDepthSplineMeshComponents;
	UPROPERTY()
	TArray<TObjectPtr<UBoxComponent>> mSplineCollisionComponents;
	bool mAdditionalCustomDepthPass = false;
};
