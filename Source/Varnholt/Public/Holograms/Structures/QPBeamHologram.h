#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPBeamHologram.generated.h"

class AQPBuildableBeam;
class AQPBuildablePillar;

UENUM()
enum class EBeamHologramBuildStep : uint8
{
	BHBS_Placement,
	/** Its start is fixed; the player draws it out. */
	BHBS_Zoop
};

/**
 * The preview of a beam, along its own forward axis: first its start goes onto a building, then the player aims at its end.
 *
 * It runs level or upright in steps of a metre, in a build mode of its own at any slope, and in another one to wherever the player
 * aims.
 */
UCLASS()
class VARNHOLT_API AQPBeamHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	AQPBeamHologram();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GetSupportedBuildModes_Implementation(
		TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const override;

	void PostConstructMessageDeserialization() override;
	bool IsValidHitResult(const FHitResult& hitResult) const override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	bool CanBeZooped() const override { return true; }
	int32 GetBaseCostMultiplier() const override { return GetCostMultiplier(mCurrentLength, mCachedDefaultLength); }
	/** Once for each default length. */
	int32 GetCostMultiplier(float length, float defaultLength) const;
	int32 GetRotationStep() const override;

protected:
	/** Once its start is fixed, it turns about itself. */
	bool ScrollPart(int32 degrees) override;
	bool AreMessageMembersSound() const override;
	bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const override;
	bool CanIntersectWithDesigner(const AQPBuildableBlueprintDesigner* designer) const override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	void CreateAttachmentPointTransform(FTransform& out_transform, const FHitResult& hitResult, AQPBuildable* pBuildable,
		const FQPAttachmentPoint& targetPoint, const FQPAttachmentPoint& ownPoint) override;

	/** In one of the two upright planes through its start. */
	void CreateVerticalBeam(const FHitResult& hitResult, bool isDiagonal);
	void CreateFreeformBeam(const FHitResult& hitResult);
	void SetCurrentLength(float length);
	UFUNCTION()
	void OnRep_CurrentLength();

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeDiagonal;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeFreeForm;
	/** On the price of each default length. */
	UPROPERTY(EditDefaultsOnly)
	float mCostMultiplier = 1.f;
	UPROPERTY(ReplicatedUsing = OnRep_CurrentLength, CustomSerialization)
	float mCurrentLength = 0.f;
	UPROPERTY(Replicated)
	EBeamHologramBuildStep mBuildStep = EBeamHologramBuildStep::BHBS_Placement;

private:
	static constexpr float ShortestLength = 100.f;

	struct FPlace
	{
		FVector Location = FVector::ZeroVector;
		FQuat Rotation = FQuat::Identity;
	};

	// Where its start goes (QPBeamHologramSnapping.cpp).

	bool SnapToAimedFoundation(AQPBuildableFoundation* foundation, const FHitResult& hitResult, FPlace& out_place);
	FPlace SnapToAimedWall(AQPBuildableWall* wall, const FHitResult& hitResult);
	FPlace SnapToOtherBeam(const AQPBuildableBeam* beam, const FHitResult& hitResult) const;
	FPlace SnapToPillar(const AQPBuildablePillar* pillar, const FHitResult& hitResult) const;

	/** Draws it from its start to there. The up axis is as near to that direction as the beam allows, then turned by the player. */
	void DrawTo(const FVector& end, const FVector& uprightUp);
	/** The place on a beam's middle line that the player means. */
	static FVector GetPlaceOnBeam(const AQPBuildableBeam* beam, const FVector& location);

	/** The meshes that become as long as it is. */
	UPROPERTY()
	TArray<TObjectPtr<UStaticMeshComponent>> mBeamMeshes;
	// Since the start is fixed.
	FVector mStartLocation = FVector::ZeroVector;
	FRotator mStartRotation = FRotator::ZeroRotator;
	int32 mRoll = 0;

	// As the building has them.

	float mCachedSize = 0.f;
	float mCachedDefaultLength = 1.f;
	float mCachedMaxLength = 0.f;
};
