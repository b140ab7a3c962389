#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPBeamHologram.generated.h"

class AQPBuildableBeam;
class AQPBuildablePillar;

UENUM()
enum class EBeamHologramBuildStep : uint8
{
	BHBS_Placement,
	/** The start is placed; the player chooses the end. */
	BHBS_Zoop
};

/**
 * Preview of a beam. The start is placed first, on a building. Then the player aims at the end.
 *
 * By default, the beam is horizontal or vertical, and grows in steps of 1 m. The diagonal mode also allows slopes, and the free-form mode
 * allows any direction.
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
	/** Returns how many beams of defaultLength are needed for this length, multiplied by mCostMultiplier. */
	int32 GetCostMultiplier(float length, float defaultLength) const;
	int32 GetRotationStep() const override;

protected:
	/** Once the start is placed, scrolling rotates the beam around its own axis. */
	bool ScrollPart(int32 degrees) override;
	bool AreMessageMembersSound() const override;
	bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const override;
	bool CanIntersectWithDesigner(const AQPBuildableBlueprintDesigner* designer) const override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	void CreateAttachmentPointTransform(FTransform& out_transform, const FHitResult& hitResult, AQPBuildable* pBuildable,
		const FQPAttachmentPoint& targetPoint, const FQPAttachmentPoint& ownPoint) override;

	/** Draws the beam in a vertical plane. If isDiagonal is false, the beam itself is horizontal or vertical. */
	void CreateVerticalBeam(const FHitResult& hitResult, bool isDiagonal);
	void CreateFreeformBeam(const FHitResult& hitResult);
	void SetCurrentLength(float length);
	UFUNCTION()
	void OnRep_CurrentLength();

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeDiagonal;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeFreeForm;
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

	// Functions that snap the start of the beam to other buildings (QPBeamHologramSnapping.cpp)

	bool SnapToAimedFoundation(AQPBuildableFoundation* foundation, const FHitResult& hitResult, FPlace& out_place);
	FPlace SnapToAimedWall(AQPBuildableWall* wall, const FHitResult& hitResult);
	FPlace SnapToOtherBeam(const AQPBuildableBeam* beam, const FHitResult& hitResult) const;
	FPlace SnapToPillar(const AQPBuildablePillar* pillar, const FHitResult& hitResult) const;

	/** Rotates and stretches the beam to `end`. `uprightUp` is the up vector of a nearly vertical beam. */
	void DrawTo(const FVector& end, const FVector& uprightUp);
	/** Returns the nearest point on the beam's axis. Its distance from the start of the beam is rounded to whole meters. */
	static FVector GetPlaceOnBeam(const AQPBuildableBeam* beam, const FVector& location);

	/** Meshes that are scaled to the length of the beam */
	UPROPERTY()
	TArray<TObjectPtr<UStaticMeshComponent>> mBeamMeshes;
	// Set when the start is placed
	FVector mStartLocation = FVector::ZeroVector;
	FRotator mStartRotation = FRotator::ZeroRotator;
	int32 mRoll = 0;

	// Copied from the class defaults of the beam

	float mCachedSize = 0.f;
	float mCachedDefaultLength = 1.f;
	float mCachedMaxLength = 0.f;
};
