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

/**
 * A rock that lets out gas, until somebody breaks it. Whoever stands in the gas is hurt, wherever other players are. Its own effects only
 * show near players; from afar, the cloud of its region is seen.
 */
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

	/** Everywhere: it is only in the world's list while somebody stands in the gas, and on while that is the player at this machine. */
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
	/** Of its region. */
	UPROPERTY(EditAnywhere)
	TSoftObjectPtr<AQPGasPillarCloud> mNearbyGasCloud;
	/** Where its gas hangs. */
	UPROPERTY(EditAnywhere)
	float mEffectHeightOffset = 300.f;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USphereComponent> mOverlapCollision;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPDotComponent> mDotComponent;
	/** What the world looks like from inside. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSharedPostProcessSettings> mPostProcessSettings;
	UPROPERTY(EditDefaultsOnly)
	float mSignificanceRange = 15000.f;
	bool mIsSignificant = false;
	TArray<TWeakObjectPtr<AQPCharacterPlayer>> mBodiesInside;
	bool mIsPostProcessVolumeAdded = false;
};
