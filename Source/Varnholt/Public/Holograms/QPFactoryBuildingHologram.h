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
	/** The first building is placed. The player now chooses how many more buildings are added beside it. */
	FBHBS_Zoop
};

UENUM(BlueprintType)
enum class EFactoryBuildingPlacementRequirements : uint8
{
	FBPR_None,
	FBPR_MustSnap
};

/** Directions in which the player can extend a row of equal buildings, in the preview's space */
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
 * Preview of a structural part, for example a floor, wall, stair or walkway.
 *
 * The player can extend the first building to a row or field ("zoop") and build them all with one click. Subclasses define the distance
 * between the buildings, and compute their number.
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
	/** Every building of the row costs the full price. */
	int32 GetBaseCostMultiplier() const override { return GetZoopOffsets().Num() + 1; }
	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;

	/** Sets how many buildings are added forward, right and up, within the limits. Negative numbers go the other way. */
	void SetZoopAmount(const FIntVector& desiredZoop);

protected:
	/** Returns the offset between neighbors along an axis (0 forward, 1 right, 2 up). Zero if the building cannot be repeated there. */
	virtual FVector GetZoopStep(int32 axis) const { return FVector::ZeroVector; }
	/** Returns the locations of the added buildings, relative to the first one. By default, one row along each axis. */
	virtual TArray<FVector> GetZoopOffsets() const;
	/** Updates the meshes that show the added buildings. */
	virtual void UpdateZoop();
	/** Builds the added buildings and appends them to out_children. */
	virtual void ConstructZoop(TArray<AActor*>& out_children);
	/** Returns the location of an added building. `zoop` is its number of steps forward, right and up from the first building. */
	virtual FVector ConvertZoopToWorldLocation(const FIntVector& zoop) const;
	/** Returns how many buildings have to be added to reach this distance from the first building's center. */
	static int32 CountCopies(double distance, double size);
	/** Finds the point of the plane at which the player aims. Returns false if the player looks parallel to the plane. */
	static bool FindAimOnPlane(const FHitResult& hitResult, const FVector& base, const FVector& normal, FVector& out_location);
	/** Returns the location of the hit if it is nearer to the player than `place`. Otherwise returns `place`. */
	static FVector LimitAim(const FHitResult& hitResult, const FVector& place);

	void ApplyMaxZoopClamp(FIntVector& out_zoop) const;
	/** Prevents the row of new buildings from extending into the building to which the preview is snapped. */
	void BlockZoopDirectionsBasedOnSnapDirection(const FVector& worldDirection);
	void ClearZoopInstances();
	/** Adds one instance to each of the preview's meshes. `relativeTransform` is relative to the preview. */
	void GenerateZoopInstance(const FTransform& relativeTransform);
	/** Builds one building of the row. The caller has to move the preview to the location of this building first. */
	AActor* ConstructInstance(TArray<AActor*>& out_children, FNetConstructionID constructionID);

	/** Returns the rotation of `building`, turned horizontally by the angle that the player has chosen by scrolling. */
	FRotator TurnWithPlayer(const FRotator& building) const;
	/** Snaps hitLocation to the designer's floor, in the designer's local space. The grid is cellSize with guidelines, otherwise 1 m. */
	FVector SnapToDesignerFloor(const AQPBuildableBlueprintDesigner* designer, const FVector& hitLocation, double cellSize,
		const FVector2D& ownSize) const;

	// Edges of the building below or beside the preview

	/**
	 * Returns the preview's offset from the middle of another building's edge, in steps of half of `ownEdge`. The preview stays within the
	 * edge.
	 * @param distance   offset of the targeted location from the middle of the edge, in cm
	 * @param edge   length of the other building's edge, in cm
	 * @param ownEdge   length of the preview along this edge, in cm
	 */
	static double SlideAlongEdge(double distance, double edge, double ownEdge);

	/** Returns the horizontal direction from the middle of the floor to the edge nearest to the hit. */
	FVector GetFloorEdgeDirection(const FVector& floorLocation, const FRotator& floorRotation, const FVector& hitLocation,
		FFoundationSideSelectionFlags excludedEdges = FFoundationSideSelectionFlags()) const;
	/** Finds the floor edge nearest to the hit. Returns the preview's offset along this edge, in steps of half of ownSize. */
	FVector GetFloorEdgeOffset(const FVector& floorLocation, const FRotator& floorRotation, float floorSize,
		const FVector& hitLocation, float ownSize,
		FFoundationSideSelectionFlags excludedEdges = FFoundationSideSelectionFlags()) const;
	/** Returns the horizontal direction that points away from the wall, out of the face that was hit. */
	FVector GetWallEdgeDirection(const AQPBuildableWall* wall, const FVector& hitLocation) const;

	/** Switches to another building class, and replaces meshes and clearance accordingly. */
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
	/** Maximum number of buildings that can be added in each direction */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxZoopAmount = 0;
	/** Directions in which a row cannot extend, as flags of EHologramZoopDirections */
	UPROPERTY(EditDefaultsOnly, meta = (Bitmask, BitmaskEnum = EHologramZoopDirections))
	uint8 mDefaultBlockedZoopDirections = 0;
	uint8 mBlockedZoopDirections = 0;
	UPROPERTY(Replicated)
	EFactoryBuildingHologramBuildStep mBuildStep = EFactoryBuildingHologramBuildStep::FBHBS_PlacementAndRotation;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeZoop;

private:
	void AddInstancedMeshComponent(UStaticMeshComponent* source);

	/** Maps each mesh of the preview to the component that repeats this mesh for all other buildings of a row. */
	UPROPERTY()
	TMap<TObjectPtr<UStaticMeshComponent>, TObjectPtr<UInstancedStaticMeshComponent>> mInstancedMeshComponents;
};
