#pragma once

#include "Buildables/QPFoundationSide.h"
#include "Holograms/QPBuildableHologram.h"
#include "Math/IntVector.h"
#include "QPFactoryBuildingHologram.generated.h"

class AQPBuildableWall;

UENUM(BlueprintType)
enum class EFactoryBuildingHologramBuildStep : uint8
{
	FBHBS_PlacementAndRotation,
	/** The first piece stands; the player draws out the row. */
	FBHBS_Zoop
};

UENUM(BlueprintType)
enum class EFactoryBuildingPlacementRequirements : uint8
{
	FBPR_None,
	FBPR_MustSnap
};

/** Where a row can go, as the preview sees it. */
UENUM(meta = (Bitflags, UseEnumValuesAsMaskValuesInEditor))
enum class EHologramZoopDirections : uint8
{
	HZD_None = 0,
	HZD_Forward = 1,
	HZD_Backward = 2,
	HZD_Left = 4,
	HZD_Right = 8,
	HZD_Up = 16,
	HZD_Down = 32
};
ENUM_CLASS_FLAGS(EHologramZoopDirections)

/**
 * The preview of what halls are made of: floors, walls, stairs, walkways.
 *
 * After the first piece is placed, the player can draw a row or field of copies out of it ("zoop") and build all at once. Subclasses
 * know where the copies go: they override UpdateZoop, ConstructZoop and ConvertZoopToWorldLocation.
 */
UCLASS()
class VARNHOLT_API AQPFactoryBuildingHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	AQPFactoryBuildingHologram();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	bool CanBeZooped() const override { return mMaxZoopAmount > 0; }
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	void OnBuildModeChanged(TSubclassOf<UQPHologramBuildModeDescriptor> buildMode) override;
	void GetSupportedBuildModes_Implementation(
		TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const override;
	bool IsValidHitResult(const FHitResult& hitResult) const override;
	/** As many prices as pieces are shown. */
	int32 GetBaseCostMultiplier() const override { return 1 + mNumZoopCopies; }
	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;

	/** Copies along its own forward, right and up. Negative goes the other way; what is too far or blocked is cut. */
	void SetZoopAmount(const FIntVector& desiredZoop);
	const FIntVector& GetDesiredZoop() const { return mDesiredZoop; }

protected:
	/** Shows the copies of the present amount. */
	virtual void UpdateZoop();
	/** Builds them, and appends them. */
	virtual void ConstructZoop(TArray<AActor*>& out_children) {}
	/** Where the row ends. */
	virtual FVector ConvertZoopToWorldLocation(const FIntVector& zoop) const { return GetActorLocation(); }

	void ApplyMaxZoopClamp(FIntVector& out_zoop) const;
	/** No row goes into what the preview is snapped to. */
	void BlockZoopDirectionsBasedOnSnapDirection(const FVector& worldDirection);
	void ClearZoopInstances();
	/** One copy, as the preview sees it. */
	void GenerateZoopInstance(const FTransform& relativeTransform);
	/** Builds one more, where the preview stands now. */
	AActor* ConstructInstance(TArray<AActor*>& out_children, FNetConstructionID constructionID);

	// Along the edges of what it stands on.

	/** Out of the edge that faces the hit, level. */
	FVector GetFloorEdgeDirection(const FVector& floorLocation, const FRotator& floorRotation, const FVector& hitLocation,
		FFoundationSideSelectionFlags excludedEdges = FFoundationSideSelectionFlags()) const;
	/** How far along that edge, in steps of half its own size. */
	FVector GetFloorEdgeOffset(const FVector& floorLocation, const FRotator& floorRotation, float floorSize,
		const FVector& hitLocation, float ownSize,
		FFoundationSideSelectionFlags excludedEdges = FFoundationSideSelectionFlags()) const;
	/** Out of the face that the hit is on. */
	FVector GetWallEdgeDirection(const AQPBuildableWall* wall, const FVector& hitLocation) const;

	bool AreMessageMembersSound() const override;
	void CheckClearance(const FVector& locationOffset) override;
	void CheckValidPlacement() override;
	void CheckValidFloor() override {}
	USceneComponent* SetupComponent(USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName,
		const FName& attachSocketName) override;
	UFUNCTION()
	void OnRep_DesiredZoop();

	UPROPERTY(EditDefaultsOnly)
	EFactoryBuildingPlacementRequirements mPlacementRequirements = EFactoryBuildingPlacementRequirements::FBPR_None;
	UPROPERTY(ReplicatedUsing = OnRep_DesiredZoop, CustomSerialization)
	FIntVector mDesiredZoop = FIntVector(0, 0, 0);
	/** On each axis, each way. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxZoopAmount = 0;
	/** Flags of EHologramZoopDirections. */
	UPROPERTY(EditDefaultsOnly, meta = (Bitmask, BitmaskEnum = EHologramZoopDirections))
	uint8 mDefaultBlockedZoopDirections = 0;
	uint8 mBlockedZoopDirections = 0;
	UPROPERTY(Replicated)
	EFactoryBuildingHologramBuildStep mBuildStep = EFactoryBuildingHologramBuildStep::FBHBS_PlacementAndRotation;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeZoop;

private:
	void AddInstancedMeshComponent(UStaticMeshComponent* source);

	/** Draws the copies of each of the preview's meshes. */
	UPROPERTY()
	TMap<TObjectPtr<UStaticMeshComponent>, TObjectPtr<UInstancedStaticMeshComponent>> mInstancedMeshComponents;
	int32 mNumZoopCopies = 0;
};
