#pragma once

#include "Engine/HitResult.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/Actor.h"
#include "QPRiver.generated.h"

class ACharacter;
class UBoxComponent;
class UMaterialInstanceDynamic;
class UMaterialInterface;
class USplineComponent;
class USplineMeshComponent;
class UStaticMesh;

/**
 * Water that flows along a spline and carries swimmers with it.
 *
 * The scale of a spline point defines the river there: Y is the width, Z is the strength of the current in percent. A player's movement
 * component applies the push itself, so that client and server agree. The river's tick pushes other characters. Characters can swim only if
 * a water volume surrounds the river.
 */
UCLASS()
class VARNHOLT_API AQPRiver : public AActor, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	AQPRiver();

	void OnConstruction(const FTransform& transform) override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float dt) override;
	float GetSignificanceRange() override { return 20000.f; }

	/** Returns the acceleration with which all rivers around the character push the character, in cm/s². */
	static FVector GetPushOn(const ACharacter& character);

	USplineComponent* GetRiverSpline() const { return mSplineComponent; }
	float GetVolumePrecision() const { return mVolumePrecision; }
	float GetVolumeHeightOffset() const { return mVolumeHeightOffset; }
	float GetRiverDepth() const { return 1000.f; }
	UFUNCTION(BlueprintCallable)
	void SetupMaterialValues(UMaterialInstanceDynamic* material) const;
	/** Returns how far the waves raise the water at this location now, multiplied by `multiplier`. Negative in the troughs. */
	UFUNCTION(BlueprintPure)
	float GetRiverLocationHeightOffset(FVector location, float multiplier) const;

private:
	// Have to be called in this order
	void FixupSplinePoints();
	void ConstructMesh();
	void ConstructVolumes();

	UFUNCTION()
	void OnBoxBeginOverlap(UPrimitiveComponent* overlappedComponent, AActor* otherActor, UPrimitiveComponent* otherComponent,
		int32 otherBodyIndex, bool fromSweep, const FHitResult& sweepResult);
	FVector GetPushAt(const FVector& location, float mass) const;

	/** Boxes that detect objects in the river. Their tops are at the surface. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<UBoxComponent>> mOverlappingShapes;
	UPROPERTY(Transient, VisibleAnywhere)
	TArray<TObjectPtr<USplineMeshComponent>> mSplineMeshComponents;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USplineComponent> mSplineComponent;
	/** Surface mesh for one spline segment. Without it, the river has no surface, and does not detect objects. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UStaticMesh> mSplineMesh;
	/** Approximate length of the boxes that detect objects in the river, in cm. */
	UPROPERTY(EditAnywhere)
	float mVolumePrecision = 1000.f;
	UPROPERTY(EditAnywhere)
	float mVolumeHeightOffset = 0.f;
	UPROPERTY(EditAnywhere)
	float mDefaultFlowRate = 0.f;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UMaterialInterface> mBaseMaterial;
	UPROPERTY(EditAnywhere)
	TMap<FString, float> mScalarParameters;
	UPROPERTY(EditAnywhere)
	TMap<FString, FLinearColor> mVectorParameters;
	/** Wavelength along the X axis and along the Y axis. 0 for no waves in this direction. */
	UPROPERTY(EditAnywhere)
	FVector2D BuoyancyScale = FVector2D::ZeroVector;
	UPROPERTY(EditAnywhere)
	float BuoyancyMaxIntensity = 0.f;

	// Fading of the water surface at the start (In) and end (Out) of the river. The side fades require bFadeIn or bFadeOut.

	UPROPERTY(EditAnywhere)
	bool bFadeIn = false;
	UPROPERTY(EditAnywhere)
	bool bSideFadeIn = false;
	UPROPERTY(EditAnywhere)
	bool bFadeOut = false;
	UPROPERTY(EditAnywhere)
	bool bSideFadeOut = false;
};
