#pragma once

#include "Equipment/QPDestructibleActor.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "Interfaces/Interface_PostProcessVolume.h"
#include "UObject/SoftObjectPtr.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPGasPillar.generated.h"

class AQPCharacterPlayer;
class AQPGasPillarCloud;
class UPrimitiveComponent;
class UQPDotComponent;
class UQPSharedPostProcessSettings;
class USphereComponent;

/** A rock whose gas damages characters. From far away, players see an AQPGasPillarCloud instead of the gas. */
UCLASS()
class VARNHOLT_API AQPGasPillar : public AQPDestructibleActor,
								  public IQPSignificanceInterface,
								  public IInterface_PostProcessVolume
{
	GENERATED_BODY()
public:
	AQPGasPillar();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	UFUNCTION(BlueprintPure)
	UStaticMeshComponent* GetMesh() const { return mMesh; }
	UStaticMeshComponent* GetStaticMeshComponent() const override { return mMesh; }
	float GetEffectHeightOffset() const { return mEffectHeightOffset; }
	bool IsSignificant() const { return mIsSignificant; }

	float GetSignificanceRange() override { return mSignificanceRange; }
	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;

	/** Always returns true, because GetProperties() enables the post process settings only while the local player is in the gas. */
	bool EncompassesPoint(FVector point, float sphereRadius = 0.f, float* outDistanceToPoint = nullptr) override;
	FPostProcessVolumeProperties GetProperties() const override;

protected:
	void OnDestructibleFractured() override;
	void OnDesctructibleDestroyed() override { EndGas(); }

private:
	UFUNCTION()
	void OnBeginOverlap(UPrimitiveComponent* OverlappedComp, AActor* Other, UPrimitiveComponent* OtherComp, int32 OtherBodyIndex,
		bool bFromSweep, const FHitResult& SweepResult);
	UFUNCTION()
	void OnEndOverlap(
		UPrimitiveComponent* OverlappedComp, AActor* OtherActor, UPrimitiveComponent* OtherComp, int32 OtherBodyIndex);
	void UpdatePostProcessVolume();
	void EndGas();
	void RemoveGasComponents();
	void NotifyGasCloudOfRemoval();

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UStaticMeshComponent> mMesh;
	/** Cloud that players see from far away, instead of the gas of this pillar and its neighbors. */
	UPROPERTY(EditAnywhere)
	TSoftObjectPtr<AQPGasPillarCloud> mNearbyGasCloud;
	/** Distance from the pillar up to its gas effect, in cm. */
	UPROPERTY(EditAnywhere)
	float mEffectHeightOffset = 300.f;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USphereComponent> mOverlapCollision;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPDotComponent> mDotComponent;
	/** Post process settings inside the gas. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSharedPostProcessSettings> mPostProcessSettings;
	UPROPERTY(EditDefaultsOnly)
	float mSignificanceRange = 15000.f;
	bool mIsSignificant = false;
	TArray<TWeakObjectPtr<AQPCharacterPlayer>> mBodiesInside;
	bool mIsPostProcessVolumeAdded = false;
};
