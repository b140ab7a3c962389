#pragma once

#include "AI/Navigation/NavRelevantInterface.h"
#include "Engine/HitResult.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/PhysicsVolume.h"
#include "Interfaces/Interface_PostProcessVolume.h"
#include "Resources/QPExtractableResourceInterface.h"
#include "QPWaterVolume.generated.h"

class AQPPlayerController;
class UNavArea;
class UQPSharedPostProcessSettings;
class UQPWaterAudio;

/** A lake or a part of the sea. Characters swim in it, and pumps extract unlimited water. */
UCLASS()
class VARNHOLT_API AQPWaterVolume : public APhysicsVolume,
									public IQPExtractableResourceInterface,
									public IInterface_PostProcessVolume,
									public INavRelevantInterface,
									public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	AQPWaterVolume();

	void OnConstruction(const FTransform& transform) override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void PostRegisterAllComponents() override;
	void PostUnregisterAllComponents() override;
	/** Returns true for vehicles that touch the volume. Other objects must have their location in the water. */
	bool IsOverlapInVolume(const USceneComponent& component) const override;

	// Any number of pumps can use the same volume

	void SetIsOccupied(bool occupied) override {}
	bool IsOccupied() const override { return false; }
	bool CanBecomeOccupied() const override { return false; }
	bool HasAnyResources() const override { return true; }
	TSubclassOf<UQPResourceDescriptor> GetResourceClass() const override { return mResourceClass; }
	int32 ExtractResource(int32 amount) override { return amount; }
	float GetExtractionSpeedMultiplier() const override;
	/** Returns the point of the water that is closest to hitLocation. */
	FVector GetPlacementLocation(const FVector& hitLocation) const override;
	bool CanPlaceResourceExtractor() const override { return mCanPlaceExtractor; }

	// Look and sounds of the water for nearby players

	float GetSignificanceRange() override { return mSignificanceRange; }
	void GainedSignificance_Native() override;
	void LostSignificance_Native() override;
	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;
	bool IsSignificant() const { return mIsSignificant; }
	bool EncompassesPoint(FVector point, float sphereRadius = 0.f, float* outDistanceToPoint = nullptr) override
	{
		return AVolume::EncompassesPoint(point, sphereRadius, outDistanceToPoint);
	}
	FPostProcessVolumeProperties GetProperties() const override;
	/** Null if the water has no sounds. */
	UQPWaterAudio* GetAudioSettings() const;
	/** Called when the local player's camera has moved. */
	void SetCameraIsInside(bool inside, const FVector& cameraLocation, AQPPlayerController* playerController);
	bool IsCameraInside() const { return mIsCameraInside; }

	bool IsNavigationRelevant() const override { return mAffectNavigation; }
	FBox GetNavigationBounds() const override { return GetComponentsBoundingBox(); }
	void GetNavigationData(FNavigationRelevantData& data) const override;
	void RebuildNavigationData();

protected:
	UFUNCTION()
	void OnPrimitiveComponentEntered(UPrimitiveComponent* overlappedComponent, AActor* otherActor,
		UPrimitiveComponent* otherComponent, int32 otherBodyIndex, bool fromSweep, const FHitResult& sweepResult);
	void OnPawnEntered(APawn* pawn, const FHitResult& sweepResult);

private:
	UPROPERTY(EditAnywhere)
	TSubclassOf<UNavArea> mAreaClass;
	UPROPERTY(EditAnywhere)
	bool mAffectNavigation = true;
	UPROPERTY(EditAnywhere)
	TSubclassOf<UQPWaterAudio> mWaterAudio;
	UPROPERTY(EditAnywhere)
	bool mCanPlaceExtractor = true;
	UPROPERTY(EditAnywhere)
	TSubclassOf<UQPSharedPostProcessSettings> mPostProcessSettings;
	bool mIsCameraInside = false;
	UPROPERTY(VisibleAnywhere)
	TSubclassOf<UQPResourceDescriptor> mResourceClass;
	bool mIsSignificant = false;
	float mSignificanceRange = 0.f;
};
