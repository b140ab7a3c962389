#pragma once

#include "Buildables/QPFoundationSide.h"
#include "Holograms/QPBuildableHologram.h"
#include "Math/IntVector.h"
#include "QPFactoryBuildingHologram.generated.h"

class AQPBuildableBlueprintDesigner;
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
 * say how far apart they stand, and make the amount of them out of the aim.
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
	/** Each piece costs its price. */
	int32 GetBaseCostMultiplier() const override { return GetZoopOffsets().Num() + 1; }
	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;

	/** Copies along its own forward, right and up. Negative goes the other way; what is too far or blocked is cut. */
	void SetZoopAmount(const FIntVector& desiredZoop);

protected:
	/** From one copy to the next along its own forward, right and up, as the preview sees it. Zero where it makes no rows. */
	virtual FVector GetZoopStep(int32 axis) const { return FVector::ZeroVector; }
	/** The places of all copies, as the preview sees them: a row along each axis. */
	virtual TArray<FVector> GetZoopOffsets() const;
	/** Shows the copies of the present amount. */
	virtual void UpdateZoop();
	/** Builds them, and appends them. */
	virtual void ConstructZoop(TArray<AActor*>& out_children);
	/** Where the row ends. */
	virtual FVector ConvertZoopToWorldLocation(const FIntVector& zoop) const;
	/** How many more pieces it takes to reach a place that far from the middle of the first. */
	static int32 CountCopies(double distance, double size);
	/** Where the player looks at a plane, or at what stands before it. False when they look along it. */
	static bool FindAimOnPlane(const FHitResult& hitResult, const FVector& base, const FVector& normal, FVector& out_location);
	/** No farther than a surface in front of that place. */
	static FVector LimitAim(const FHitResult& hitResult, const FVector& place);

	void ApplyMaxZoopClamp(FIntVector& out_zoop) const;
	/** No row goes into what the preview is snapped to. */
	void BlockZoopDirectionsBasedOnSnapDirection(const FVector& worldDirection);
	void ClearZoopInstances();
	/** One copy, as the preview sees it. */
	void GenerateZoopInstance(const FTransform& relativeTransform);
	/** Builds one more, where the preview stands now. */
	AActor* ConstructInstance(TArray<AActor*>& out_children, FNetConstructionID constructionID);

	/** Turned by the player, in steps that begin at the building's own yaw. */
	FRotator TurnWithPlayer(const FRotator& building) const;
	/** Onto its floor, within the edges; while snapping to guidelines, onto cells of that size. As the designer sees it. */
	FVector SnapToDesignerFloor(const AQPBuildableBlueprintDesigner* designer, const FVector& hitLocation, double cellSize,
		const FVector2D& ownSize) const;

	// Along the edges of what it stands on.

	/** In steps of half the shorter edge, and so that it does not reach over the longer one. */
	static double SlideAlongEdge(double distance, double edge, double ownEdge);

	/** Out of the edge that faces the hit, level. */
	FVector GetFloorEdgeDirection(const FVector& floorLocation, const FRotator& floorRotation, const FVector& hitLocation,
		FFoundationSideSelectionFlags excludedEdges = FFoundationSideSelectionFlags()) const;
	/** How far along that edge, in steps of half its own size. */
	FVector GetFloorEdgeOffset(const FVector& floorLocation, const FRotator& floorRotation, float floorSize,
		const FVector& hitLocation, float ownSize,
		FFoundationSideSelectionFlags excludedEdges = FFoundationSideSelectionFlags()) const;
	/** Out of the face that the hit is on. */
	FVector GetWallEdgeDirection(const AQPBuildableWall* wall, const FVector& hitLocation) const;

	/** It builds another class from now on, and looks like that. */
	void ChangeBuildClass(TSubclassOf<AActor> buildClass);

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
};
