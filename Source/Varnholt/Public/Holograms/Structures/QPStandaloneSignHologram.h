#pragma once

#include "Holograms/QPGenericBuildableHologram.h"
#include "QPStandaloneSignHologram.generated.h"

class AQPBuildableSignBase;
class AQPSignPoleHologram;

UENUM()
enum class ESignHologramBuildStep : uint8
{
	ESHBS_SnapToActor,
	/** The player chooses the height of the pole. */
	ESHBS_AdjustHeight
};

/**
 * Preview of a sign on a wall, next to another sign, or on a pole that is built with it.
 *
 * While the pole's preview (mChildSignPoleHologram) is enabled, the player places the pole, and the sign follows.
 */
UCLASS()
class VARNHOLT_API AQPStandaloneSignHologram : public AQPGenericBuildableHologram
{
	GENERATED_BODY()
public:
	AQPStandaloneSignHologram();

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void BeginPlay() override;
	void SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator) override;
	void PostConstructMessageDeserialization() override;

	bool IsValidHitResult(const FHitResult& hitResult) const override;
	void PreHologramPlacement(const FHitResult& hitResult) override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	void AdjustForGround(FVector& out_adjustedLocation, FRotator& out_adjustedRotation) override;
	void PostHologramPlacement(const FHitResult& hitResult) override;
	void OnInvalidHitResult() override;
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	void Scroll(int32 delta) override;
	int32 GetRotationStep() const override;
	AQPHologram* GetNudgeHologramTarget() override;
	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;

	const FVector2D& GetSignSize() const { return mSignSize; }

protected:
	void CheckValidFloor() override;
	/** Prevents rotation while the player chooses the height of the pole. */
	bool ScrollPart(int32 degrees) override { return mBuildStep == ESignHologramBuildStep::ESHBS_AdjustHeight; }

	/** Null if the sign has no pole. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultSignSupportRecipe;
	UPROPERTY(Replicated)
	TObjectPtr<AQPSignPoleHologram> mChildSignPoleHologram;

private:
	bool IsOnPole() const;
	void SetPoleDisabled(bool disabled);
	void MountOnPole();
	bool SnapToFoundation(AQPBuildableFoundation* foundation, const FHitResult& hitResult);
	/** Places the sign edge to edge with `sign`, at the edge that is nearest to hitLocation. */
	void SnapToSign(AQPBuildableSignBase* sign, const FVector& hitLocation);

	ESignHologramBuildStep mBuildStep = ESignHologramBuildStep::ESHBS_SnapToActor;

	// Copied from the class defaults of the sign

	FVector2D mSignSize = FVector2D::ZeroVector;
	FVector mPoleOffset = FVector::ZeroVector;
	FVector2D mPoleScale = FVector2D(1, 1);
	float mSignToSignOffset = 0.f;
};
