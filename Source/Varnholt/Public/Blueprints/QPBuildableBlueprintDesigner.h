#pragma once

#include "Blueprints/BlueprintRecord.h"
#include "Buildables/QPBuildable.h"
#include "Math/IntVector.h"
#include "QPBuildableBlueprintDesigner.generated.h"

class AQPBuildableStorage;
class AQPPlayerController;
class UBoxComponent;
class UInstancedStaticMeshComponent;
class UQPBlueprintDescriptor;
class UQPColoredInstanceMeshProxy;
class UQPInventoryComponent;

/** What became of a wish to load a blueprint. On a client, the server has only been asked. */
UENUM(BlueprintType)
enum class EBlueprintDesignerLoadResult : uint8
{
	BDLR_Success,
	BDLR_InvalidDescriptor,
	BDLR_CannotAfford,
	BDLR_MissingFile,
	BDLR_MissingRecipes,
	BDLR_IncorrectDimensions,
	BDLR_Undefined
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnRecordDataChanged, FBlueprintRecord, recordData);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnBlueprintCostChanged, TArray<FItemAmount>, cost);

/**
 * A room in which players draw a blueprint by building it. Its floor lies a metre above its own place.
 *
 * What stands in it costs and gives back what it would outside, but takes no part in the factory. Players save, load and clear it at its
 * terminal; a container beside it pays first, and takes what comes back. On a client these wishes go to the server by themselves.
 */
UCLASS()
class VARNHOLT_API AQPBuildableBlueprintDesigner : public AQPBuildable
{
	GENERATED_BODY()
public:
	AQPBuildableBlueprintDesigner();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;
	void UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;

	/** Only an empty one can be taken down. Its container goes with it. */
	bool CanDismantle_Implementation() const override;
	void GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const override;
	void GetDismantleDependencies_Implementation(TArray<AActor*>& out_dismantleDependencies) const override;
	void GetDismantleDisqualifiers_Implementation(TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers,
		const TArray<AActor*>& allSelectedActors) const override;
	bool SupportsDismantleDisqualifiers_Implementation() const override { return true; }

	// Its shape.

	/** In cells of 8 m. */
	UFUNCTION(BlueprintPure)
	FIntVector GetBlueprintDimensions() const { return mDimensions; }
	UFUNCTION(BlueprintPure)
	FVector GetBlueprintDesignerSize() const { return FVector(mDimensions) * CellSize; }
	/** Its top is the floor. */
	UBoxComponent* GetCollisionComponent() const { return mCollisionComponent; }
	/** Of the floor's top, above its own place. */
	double GetFloorHeight() const;
	/** What the places of a blueprint are relative to. */
	UFUNCTION(BlueprintPure)
	void GetOffsetTransform(FTransform& out_transform) const;

	bool IsLocationInsideDesigner(const FVector& location) const;
	/** On the edge of its floor, or not above the floor. */
	bool IsLocationOnPerimeterOfDesigner(const FVector& location) const;
	/** Along the edge at any height, or inside on the floor. */
	bool IsTransformOnPerimeterOfDesigner(const FTransform& transform) const;

	/** The recipe of the container that is built along. May be null. */
	TSubclassOf<UQPRecipe> GetDefaultStorageRecipe() const { return mDefaultStorageRecipe; }
	AQPBuildableStorage* GetStorage() const { return mStorage; }
	void SetStorage(AQPBuildableStorage* storage);
	/** Null without a container. */
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetStorageInventory() const;
	/** Of the first one who has the window open; null without any. */
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInteractingPlayerInventory() const;

	// What stands in it.

	const TArray<TObjectPtr<AQPBuildable>>& GetBuildables() const { return mBuildables; }
	/** Whatever touches the floor's box, known or not. Appends. */
	UFUNCTION(BlueprintCallable)
	void GatherBuildables(TArray<AQPBuildable*>& out_buildables) const;
	/** Server: whoever builds in it says so. */
	void OnBuildableConstructedInsideDesigner(AQPBuildable* buildable);
	/** Server: it has other colours. */
	void OnBuildableChangedInsideDesigner(AQPBuildable* buildable);
	/** Server: it is taken down. */
	void OnBuildableDismantledInsideDesigner(AQPBuildable* buildable);

	/** What the present drawing would cost. */
	UFUNCTION(BlueprintPure)
	TArray<FItemAmount> GetItemCost() const { return mCurrentCost; }
	/** Server. */
	UFUNCTION(BlueprintCallable)
	void CalculateBlueprintCost(TArray<FItemAmount>& out_cost) const;
	/** All of it, with each wire once. */
	UFUNCTION(BlueprintCallable)
	void GetCurrentBuildablesDismantleRefund(TArray<FInventoryStack>& out_refund, bool noBuildCost) const;

	// The blueprint that is being drawn.

	/** Null before it was saved. */
	UFUNCTION(BlueprintPure)
	UQPBlueprintDescriptor* GetCurrentDescriptor() const;
	/** As menus have it now, with its place in them. */
	UFUNCTION(BlueprintPure)
	FBlueprintRecord GetCurrentBlueprintRecord() const;
	UFUNCTION(BlueprintPure)
	bool IsEdittingExistingBlueprint() const { return !mCurrentRecordData.BlueprintName.IsEmpty(); }

	UFUNCTION(BlueprintCallable)
	void SaveBlueprint(FBlueprintRecord record, AQPPlayerController* controller);
	/** Clears the room first. Where it fails, nothing changes. */
	UFUNCTION(BlueprintCallable)
	EBlueprintDesignerLoadResult LoadBlueprintIntoDesigner(UQPBlueprintDescriptor* descriptor, AQPPlayerController* controller);
	/** Gives back what it cost. */
	UFUNCTION(BlueprintCallable)
	void DismantleCurrentBuildables(AQPPlayerController* controller);

	/** The container, the pockets and the central storage pay together. */
	UFUNCTION(BlueprintPure)
	bool CanAffordToLoad(const UQPBlueprintDescriptor* descriptor, const UQPInventoryComponent* inventory) const;
	/** Server. */
	UFUNCTION(BlueprintCallable)
	void RemoveCostToLoad(const UQPBlueprintDescriptor* descriptor, AQPCharacterPlayer* character);

	UPROPERTY(BlueprintAssignable)
	FOnRecordDataChanged OnRecordDataChanged;
	UPROPERTY(BlueprintAssignable)
	FOnBlueprintCostChanged OnBlueprintCostChanged;

	/** For windows that show a room: floor and ceiling, in a row of tiles each. */
	UFUNCTION(BlueprintCallable)
	static void BuildTiledMeshes(UInstancedStaticMeshComponent* component, FIntVector dimensions);

protected:
	static constexpr double CellSize = 800.;

	void OnBuildEffectFinished() override;

	UPROPERTY(EditDefaultsOnly)
	FIntVector mDimensions = FIntVector(8, 8, 8);
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mFloorMeshTile;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultStorageRecipe;
	// For content to place the terminal by.
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mTerminalDistanceFromEdge = 0;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mTerminalHalfDepth = 0;

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UBoxComponent> mCollisionComponent;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UStaticMeshComponent> mDesignerBoxMesh;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPColoredInstanceMeshProxy> mTerminalMesh;
	/** Where a crate is left with what nobody has room for. */
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USceneComponent> mRefundLocationComponent;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UInstancedStaticMeshComponent> mFloorMeshComponent;
	/** Where the container stands. */
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USceneComponent> mStorageLocation;

private:
	FVector GetFloorCenter() const { return GetActorLocation() + FVector(0, 0, 100); }
	/** As the floor's middle sees it. */
	FVector ToLocal(const FVector& location) const;
	/** Level. */
	double GetDistanceToEdge(const FVector& local) const;
	void LayFloor();
	/** Keeps the world out of the room: walls, floor and ceiling. */
	void GenerateIntersectionBoxes();

	/** Once, however much changes before the next frame. */
	void ScheduleBuildingsChanged();
	void OnBuildingsChanged();
	void RecalculateBlueprintCost();
	/** An empty one without a descriptor. */
	void SetCurrentRecord(const UQPBlueprintDescriptor* descriptor);
	UFUNCTION()
	void OnRep_Storage();
	UFUNCTION()
	void OnRep_RecordData();
	UFUNCTION()
	void OnRep_CostChanged();

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_Storage)
	TObjectPtr<AQPBuildableStorage> mStorage;
	UPROPERTY(SaveGame, Replicated)
	TArray<TObjectPtr<AQPBuildable>> mBuildables;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_RecordData)
	FBlueprintRecord mCurrentRecordData;
	UPROPERTY(ReplicatedUsing = OnRep_CostChanged)
	TArray<FItemAmount> mCurrentCost;
	bool mIsDismantlingAll = false;
	bool mIsChangeScheduled = false;
};
