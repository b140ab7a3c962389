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
 * Water that flows along a line, and takes swimmers with it.
 *
 * Of a point of the line, the scale's Y is how wide the river is there, and Z how strongly it flows, in percent. Players ask for the push
 * in the steps of their own movement, so that client and server agree; others are pushed by the river's tick, which only runs while
 * somebody is in it. To swim there, a water volume has to lie around it.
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

	/** What the rivers that a character is in add to its speed in a second. */
	static FVector GetPushOn(const ACharacter& character);

	USplineComponent* GetRiverSpline() const { return mSplineComponent; }
	float GetVolumePrecision() const { return mVolumePrecision; }
	float GetVolumeHeightOffset() const { return mVolumeHeightOffset; }
	float GetRiverDepth() const { return 1000.f; }
	/** Gives a material what the river says of itself. */
	UFUNCTION(BlueprintCallable)
	void SetupMaterialValues(UMaterialInstanceDynamic* material) const;
	/** How high the waves are there and now. */
	UFUNCTION(BlueprintPure)
	float GetRiverLocationHeightOffset(FVector location, float multiplier) const;

private:
	// In this order.
	void FixupSplinePoints();
	void ConstructMesh();
	void ConstructVolumes();

	UFUNCTION()
	void OnBoxBeginOverlap(UPrimitiveComponent* overlappedComponent, AActor* otherActor, UPrimitiveComponent* otherComponent,
		int32 otherBodyIndex, bool fromSweep, const FHitResult& sweepResult);
	FVector GetPushAt(const FVector& location, float mass) const;

	/** Along the river, from its surface down. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<UBoxComponent>> mOverlappingShapes;
	UPROPERTY(Transient, VisibleAnywhere)
	TArray<TObjectPtr<USplineMeshComponent>> mSplineMeshComponents;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USplineComponent> mSplineComponent;
	/** Of the surface, for one piece of the line. Without it there is no river. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UStaticMesh> mSplineMesh;
	/** About how long each box is. */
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
	/** How long the waves are; 0 for none in that direction. */
	UPROPERTY(EditAnywhere)
	FVector2D BuoyancyScale = FVector2D::ZeroVector;
	UPROPERTY(EditAnywhere)
	float BuoyancyMaxIntensity = 0.f;

	// How its ends fade.

	UPROPERTY(EditAnywhere)
	bool bFadeIn = false;
	UPROPERTY(EditAnywhere)
	bool bSideFadeIn = false;
	UPROPERTY(EditAnywhere)
	bool bFadeOut = false;
	UPROPERTY(EditAnywhere)
	bool bSideFadeOut = false;
};
