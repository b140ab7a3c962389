#pragma once

#include "Buildables/QPBuildablePoleBase.h"
#include "QPBuildableSignSupport.generated.h"

class UQPColoredInstanceMeshProxy;

/** The pole that a sign stands on, or hangs from. */
UCLASS()
class VARNHOLT_API AQPBuildableSignSupport : public AQPBuildablePoleBase
{
	GENERATED_BODY()
public:
	AQPBuildableSignSupport();

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void BeginPlay() override;
	TArray<FInstanceData> GetActorLightweightInstanceData_Implementation() override;
	bool DoesContainLightweightInstances_Native() const override { return mCanContainLightweightInstances; }
	bool ShouldShowCenterGuidelinesForHologram(const AQPHologram* hologram) const override;

	/** Has to be called before BeginPlay. */
	void SetHeight(float height) { mHeight = height; }
	float GetHeight() const { return mHeight; }
	/** Sets the scale of the pole's thickness. */
	virtual void SetPoleScale(const FVector2D& scale);
	const FVector2D& GetPoleScale() const { return mPoleScale; }
	FVector GetInstanceScale() const override { return FVector(mPoleScale.X, mPoleScale.Y, 1); }

protected:
	void OnBuildEffectActorFinished() override;

	UPROPERTY(EditAnywhere)
	TObjectPtr<UQPColoredInstanceMeshProxy> mPoleComponentProxy;
	UPROPERTY(Replicated, SaveGame)
	float mHeight = 100.f;
	/** Mesh that fits mHeight best. The descriptor of the pole offers several meshes. */
	UPROPERTY(Replicated)
	TObjectPtr<UStaticMesh> mPoleMesh;
	UPROPERTY(Replicated)
	FVector2D mPoleScale = FVector2D(1, 1);
};
