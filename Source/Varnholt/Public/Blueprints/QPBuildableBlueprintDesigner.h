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

/** Result of loading a blueprint. On a client, success only means that the request was sent to the server. */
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
 * Building in which players create blueprints. Its floor is 1 m above the actor's location.
 *
 * Buildings inside do not work, but have their normal cost and refund. The storage container beside the designer is used first for both.
 * Players save, load and clear the blueprint at the terminal.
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

	/** Only an empty designer can be dismantled. Its storage container is dismantled with it. */
	bool CanDismantle_Implementation() const override;
	void GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const override;
	void GetDismantleDependencies_Implementation(TArray<AActor*>& out_dismantleDependencies) const override;
	void GetDismantleDisqualifiers_Implementation(TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers,
		const TArray<AActor*>& allSelectedActors) const override;
	bool SupportsDismantleDisqualifiers_Implementation() const override { return true; }

	/** In cells of 8 m */
	UFUNCTION(BlueprintPure)
	FIntVector GetBlueprintDimensions() const { return mDimensions; }
	UFUNCTION(BlueprintPure)
	FVector GetBlueprintDesignerSize() const { return FVector(mDimensions) * CellSize; }
	/** Solid box whose top is the floor of the designer. */
	UBoxComponent* GetCollisionComponent() const { return mCollisionComponent; }
	/** Height of the floor above the actor's location, in cm */
	double GetFloorHeight() const;
	/** Returns the transform to which all transforms in a blueprint file are relative. */
	UFUNCTION(BlueprintPure)
	void GetOffsetTransform(FTransform& out_transform) const;

	bool IsLocationInsideDesigner(const FVector& location) const;
	/** Returns true if the location is on an edge of the floor, or anywhere at or below the height of the floor. */
	bool IsLocationOnPerimeterOfDesigner(const FVector& location) const;
	/** Returns true if the transform is on the floor, or on one of the designer's four sides. */
	bool IsTransformOnPerimeterOfDesigner(const FTransform& transform) const;

	/** Recipe of the storage container that is built together with the designer. May be null. */
	TSubclassOf<UQPRecipe> GetDefaultStorageRecipe() const { return mDefaultStorageRecipe; }
	AQPBuildableStorage* GetStorage() const { return mStorage; }
	void SetStorage(AQPBuildableStorage* storage);
	/** Returns null if there is no storage container. */
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetStorageInventory() const;
	/** Returns the inventory of the first player who is using the designer, or null if there is none. */
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInteractingPlayerInventory() const;

	// Buildings inside

	const TArray<TObjectPtr<AQPBuildable>>& GetBuildables() const { return mBuildables; }
	/** Appends all buildings that overlap a box around the actor's location. The box has the size of the collision component. */
	UFUNCTION(BlueprintCallable)
	void GatherBuildables(TArray<AQPBuildable*>& out_buildables) const;
	/** Called on the server. */
	void OnBuildableConstructedInsideDesigner(AQPBuildable* buildable);
	/** Server: called when the colors of a building inside have changed. */
	void OnBuildableChangedInsideDesigner(AQPBuildable* buildable);
	/** Called when a building inside was dismantled. Does nothing on clients. */
	void OnBuildableDismantledInsideDesigner(AQPBuildable* buildable);

	/** Cost of the current contents */
	UFUNCTION(BlueprintPure)
	TArray<FItemAmount> GetItemCost() const { return mCurrentCost; }
	/** Server only. */
	UFUNCTION(BlueprintCallable)
	void CalculateBlueprintCost(TArray<FItemAmount>& out_cost) const;
	/** Refund for all buildings in the designer. A wire that connects two of them is refunded only once. */
	UFUNCTION(BlueprintCallable)
	void GetCurrentBuildablesDismantleRefund(TArray<FInventoryStack>& out_refund, bool noBuildCost) const;

	// Current blueprint

	/** Returns null if the designer's contents were not saved as a blueprint yet. */
	UFUNCTION(BlueprintPure)
	UQPBlueprintDescriptor* GetCurrentDescriptor() const;
	/** Returns the record of the current blueprint with its latest properties and its category. */
	UFUNCTION(BlueprintPure)
	FBlueprintRecord GetCurrentBlueprintRecord() const;
	UFUNCTION(BlueprintPure)
	bool IsEdittingExistingBlueprint() const { return !mCurrentRecordData.BlueprintName.IsEmpty(); }

	UFUNCTION(BlueprintCallable)
	void SaveBlueprint(FBlueprintRecord record, AQPPlayerController* controller);
	/** Dismantles the current contents and builds the blueprint. If the loading fails, nothing changes. */
	UFUNCTION(BlueprintCallable)
	EBlueprintDesignerLoadResult LoadBlueprintIntoDesigner(UQPBlueprintDescriptor* descriptor, AQPPlayerController* controller);
	/** Dismantles the contents and refunds their cost. */
	UFUNCTION(BlueprintCallable)
	void DismantleCurrentBuildables(AQPPlayerController* controller);

	/**
	 * Returns true if the storage container, the player's inventory and the central storage together have enough items to build the
	 * blueprint.
	 */
	UFUNCTION(BlueprintPure)
	bool CanAffordToLoad(const UQPBlueprintDescriptor* descriptor, const UQPInventoryComponent* inventory) const;
	/** Server: takes the cost from the storage container first. Takes the rest from the player's inventory and the central storage. */
	UFUNCTION(BlueprintCallable)
	void RemoveCostToLoad(const UQPBlueprintDescriptor* descriptor, AQPCharacterPlayer* character);

	UPROPERTY(BlueprintAssignable)
	FOnRecordDataChanged OnRecordDataChanged;
	UPROPERTY(BlueprintAssignable)
	FOnBlueprintCostChanged OnBlueprintCostChanged;

	/** Adds the floor and ceiling tiles of a blueprint designer to the component. Used by menus that show a blueprint designer. */
	UFUNCTION(BlueprintCallable)
	static void BuildTiledMeshes(UInstancedStaticMeshComponent* component, FIntVector dimensions);

protected:
	static constexpr double CellSize = 800.;

	void OnBuildEffectFinished() override;

	/** In cells of 8 m. At least 4 in each direction, because blueprints from smaller designers cannot be loaded into them again. */
	UPROPERTY(EditDefaultsOnly)
	FIntVector mDimensions = FIntVector(8, 8, 8);
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mFloorMeshTile;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultStorageRecipe;
	// Read by the Blueprint class of the designer, which places the terminal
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
	/** Location of the crate that is created if refunds do not fit into any inventory */
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USceneComponent> mRefundLocationComponent;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UInstancedStaticMeshComponent> mFloorMeshComponent;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USceneComponent> mStorageLocation;

private:
	FVector GetFloorCenter() const { return GetActorLocation() + FVector(0, 0, 100); }
	/** Returns the location relative to the center of the floor. */
	FVector ToLocal(const FVector& location) const;
	/** Returns the horizontal distance to the designer's nearest edge. `local` is relative to the center of the floor. */
	double GetDistanceToEdge(const FVector& local) const;
	void LayFloor();
	/** Adds clearance for walls, floor and ceiling, so that buildings outside cannot overlap the designer. */
	void GenerateIntersectionBoxes();

	/** Schedules one update for the next frame, however many changes there are. */
	void ScheduleBuildingsChanged();
	void OnBuildingsChanged();
	void RecalculateBlueprintCost();
	/** Null stores an empty record. */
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
