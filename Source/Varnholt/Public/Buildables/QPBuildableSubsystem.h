#pragma once

#include "Buildables/QPBuildableOctree.h"
#include "Buildables/QPNetConstructionID.h"
#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Containers/Map.h"
#include "Containers/Set.h"
#include "Customization/QPFactoryCustomizationData.h"
#include "FactoryTick/QPFactoryTickFunction.h"
#include "Templates/UniquePtr.h"
#include "UObject/SoftObjectPtr.h"
#include "QPBuildableSubsystem.generated.h"

class AQPBuildable;
class AQPBuildableConveyorAttachment;
class AQPBuildableConveyorBase;
class AQPBuildableLightSource;
class AQPBuildEffectActor;
class AQPPlayerController;
class AQPBuildGun;
class AQPHologram;
class FQPConveyorLines;
class IQPColorInterface;
class UMaterialInstanceDynamic;
class UMaterialInterface;
class UMeshComponent;
class UQPColoredInstanceManager;
class UQPColoredInstanceMeshProxy;
class UQPFactoryCustomizationCollection;
class UStaticMesh;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnOccluderBuildingConstructed, AQPBuildable*, buildable);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnOccluderBuildingRemoved, AQPBuildable*, buildable);

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnBuildableConstructedGlobal, AQPBuildable*, buildable);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnBuildableLightColorSlotsUpdated);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnColorSlotUpdated, uint8, slot);

/** True if a cheat has stopped the factory ticks and the recoloring of buildings, in all worlds of the process. */
VARNHOLT_API extern bool GBuildableTickDisabled;

/** Tick rate for distant objects. Native code does not use it. */
USTRUCT()
struct FDistanceBasedTickRate
{
	GENERATED_BODY()

	/** In cm. AQPBuildableSubsystem::BeginPlay replaces the value with its square. */
	UPROPERTY(EditDefaultsOnly)
	float Distance = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float TickRate = 0.f;
};

/**
 * Contains all buildings of the world that are actors, and runs their factory ticks. Not replicated: the server and each client have their
 * own subsystem.
 *
 * Buildings add themselves on BeginPlay and remove themselves on EndPlay. Game thread only, unless a function's comment allows other
 * threads.
 */
UCLASS()
class VARNHOLT_API AQPBuildableSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPBuildableSubsystem();
	~AQPBuildableSubsystem() override;

	/** Returns null if the world is null, is being torn down, or is not a game world. */
	static AQPBuildableSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPBuildableSubsystem* Get(const UObject* worldContext);

	// Registry (QPBuildableSubsystem.cpp)

	void AddBuildable(AQPBuildable* buildable);
	/** Called instead of AddBuildable for buildings in a blueprint designer, which are in none of the lists. */
	void OnDesignerBuildableSpawned(const AQPBuildable* buildable);
	void RemoveBuildable(AQPBuildable* buildable);

	const TArray<TObjectPtr<AQPBuildable>>& GetAllBuildablesRef() const { return mBuildables; }
	/** Appends the buildings of the class and its subclasses, in the order of GetAllBuildablesRef(). */
	UFUNCTION(BlueprintCallable)
	void GetTypedBuildable(TSubclassOf<AQPBuildable> type, TArray<AQPBuildable*>& out_buildables) const;
	/** Appends the buildings whose bounds touch a cube around the location. `radius` is half the edge length of the cube. */
	void GetNearestBuildables(TArray<AQPBuildable*>& out_buildables, const FVector& location, float radius) const;
	/** Appends the buildings that keep off rain and are within the horizontal radius. */
	void GetOcclusionAffectingBuildebles(
		TArray<AQPBuildable*>& out_buildables, const FVector& location, float radius, bool parallel = true) const;
	/** Appends all buildings, and the actor that draws the instanced meshes. */
	void DebugGetFactoryActors(TArray<AActor*>& out_actors) const;
	/** Returns 0 for a point inside the building's bounds. */
	static float GetDistanceSqToBoundingBox(const FVector& point, const AQPBuildable* buildable);

	AQPPlayerController* GetLocalPlayerController() const;
	/** Returns true if the player on this computer hosts the game. Always false on a dedicated server. */
	bool IsServerSubSystem() const;

	int32 GetDefaultPotentialShardSlots() const { return mDefaultPotentialShardSlots; }
	int32 GetDefaultProductionShardSlotSize() const { return mDefaultProductionShardSlotSize; }
	/** Classes on which a skin is previewed directly. For other classes, a copy of the building shows the skin. */
	const TArray<TSubclassOf<AQPBuildable>>& GetPreviewSkinsOnBuildableList() const { return mPreviewSkinsOnBuildablesList; }
	float GetDistanceConsideredClose() const { return mDistanceConsideredClose; }
	int32 GetNumFactoriesNeededForCloseCheck() const { return mNumFactoriesNeededForCloseCheck; }

	// Factory tick (FactoryTick/QPFactoryTick.cpp)

	void RegisterFactoryTickFunction(bool shouldRegister);
	/** Divides the frame time into equal steps, and runs one factory tick for each step. */
	void TickFactory(float dt, ELevelTick tickType);
	/** Makes one worker thread tick both buildings, because they pass items to each other without a conveyor between them. */
	void AddJoinedBuildings(AQPBuildable* one, AQPBuildable* other);
	/** Index of the current step in this frame, from 0. Can be called on any thread. */
	static uint8 GetCurrentSubStepIteration() { return mCurrentSubStep; }
	static uint8 GetLastSubStepIteration() { return mCurrentSubStepMax; }
	/** Returns true in the last step of a frame, for work that is done once per frame. Any thread. */
	static bool IsLastFactorySubStep() { return mCurrentSubStep == mCurrentSubStepMax; }
	/** In seconds */
	float GetFactorySimulationTime() const { return float(mFactorySimulationTime); }

	/** Conveyors that are connected end to end, and the code that moves their items */
	FQPConveyorLines& GetConveyorLines() const { return *mConveyorLines; }

	// Construction (QPBuildableConstruction.cpp)

	/** Returns an ID for something that a player on this computer builds. */
	FNetConstructionID GetNewNetConstructionID();
	/** Server: sets Server_ID, the part of the ID that a client cannot assign itself. */
	void GetNewNetConstructionID(FNetConstructionID& id);
	/** The caller configures the building and then finishes spawning. */
	AQPBuildable* BeginSpawnBuildable(TSubclassOf<AQPBuildable> inClass, const FTransform& inTransform);
	/** Returns the build effect actor for this frame, or null if `type` is null. Buildings share it unless forceSolo is set. */
	static AQPBuildEffectActor* RequestBuildEffectActor(const UObject* worldContext, TSubclassOf<AQPBuildEffectActor> type,
		const FTransform& transform, AActor* instigator, bool forceSolo = false);

	// Rendering (QPBuildableRendering.cpp)

	/** Returns the manager for this mesh asset and its materials. Null if `proxy` has no mesh. */
	UQPColoredInstanceManager* GetColoredInstanceManager(const UQPColoredInstanceMeshProxy* proxy);
	/** Returns a name that is the same for meshes with the same name and the same override materials. */
	static FName GetMeshMapName(const UStaticMesh* mesh, const UMeshComponent* component);
	/** Multiplies the distance up to which buildings are drawn. 0 removes the limit. */
	void UpdateBuildableCullDistances(float newFactor);
	/** Applies the player's option for how belts draw their items. */
	UFUNCTION(BlueprintCallable)
	void UpdateConveyorRenderType(FString option);
	static const FName MaterialParameter_ConveyorSpeed;
	/** Returns the material for the belt's surface, shared by all belts with that speed. */
	UMaterialInstanceDynamic* GetConveyorBelTrackMaterialFromSpeed(float speed, UMaterialInterface* parent);
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;
	/** Client: leaves a copy of the preview in the world until the building arrives from the server. */
	void SpawnPendingConstructionHologram(
		const FNetConstructionID& netConstructionID, AQPHologram* templateHologram, AQPBuildGun* buildGun);
	void AddPendingConstructionHologram(const FNetConstructionID& netConstructionID, AQPHologram* hologram);
	/** Called when the building has arrived or could not be built. */
	void RemovePendingConstructionHologram(const FNetConstructionID& netConstructionID)
	{
		RemovePendingConstructionHologramForLightweight(netConstructionID.Client_ID);
	}
	/** Removes the preview only if this player built the building, because buildings of other players may have the same Client_ID. */
	void RemoveOwnPendingConstructionHologram(const FNetConstructionID& id);
	/** Like RemovePendingConstructionHologram, for lightweight buildings. */
	void RemovePendingConstructionHologramForLightweight(uint16 clientID);
	// The next two functions have no effect, because buildings are not drawn in buckets. They exist for scripts that call them.
	UFUNCTION(BlueprintCallable)
	void PlayTimelapseEffect(int32 bucketId, bool playBuildEffect) {}
	UFUNCTION(BlueprintCallable)
	void SetTimelapseBucketHidden(int32 bucketId, bool hidden) {}

	// Palette (QPBuildableColors.cpp). The game state replicates it to clients.

	/** Returns the first slot if the index is invalid. */
	UFUNCTION(BlueprintPure)
	const FFactoryCustomizationColorSlot& GetColorSlot_Data(uint8 index) const;
	/** Changes a slot. Everything painted with it is updated in the next frames. */
	UFUNCTION(BlueprintCallable)
	void SetColorSlot_Data(uint8 index, const FFactoryCustomizationColorSlot& color);
	/** Returns black if the index is invalid. */
	UFUNCTION(BlueprintPure)
	FLinearColor GetBuildableLightColorSlot(int32 index) const;
	UFUNCTION(BlueprintPure)
	TArray<FLinearColor> GetBuildableLightColorSlots() const { return mBuildableLightColorSlots; }
	UFUNCTION(BlueprintPure)
	int32 GetNumBuildableLightColorSlots() const { return mBuildableLightColorSlots.Num(); }
	void BuildableLightColorSlotsUpdated(const TArray<FLinearColor>& colors);

	/** Returns the collection of all customizations of the given kind, or null. */
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPFactoryCustomizationCollection> GetCollectionForCustomizationClass(
		TSubclassOf<UQPFactoryCustomizationDescriptor> customizationClass) const;
	/** Returns the swatch for the color slot of a building from an old save. */
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> GetMigrationSwatchForSlot(int32 slot) const;

	void ApplyCustomizationPreview(IQPColorInterface* colorable, const FFactoryCustomizationData& customizationData);
	void ClearCustomizationPreview(IQPColorInterface* colorable);
	void ClearAllCustomizationPreviews();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float dt) override;
	bool ShouldSave_Implementation() const override { return true; }
	void PreLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** Broadcast before the new building's BeginPlay */
	UPROPERTY(BlueprintAssignable)
	FOnBuildableConstructedGlobal BuildableConstructedGlobalDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnBuildableLightColorSlotsUpdated mOnBuildableLightColorSlotsUpdated;
	UPROPERTY(BlueprintAssignable)
	FOnColorSlotUpdated mOnColorIndexChanged;

	UPROPERTY(BlueprintAssignable)
	FOnOccluderBuildingConstructed mOnOccluderBuildingAdded;
	UPROPERTY(BlueprintAssignable)
	FOnOccluderBuildingRemoved mOnOccluderBuildingRemoved;

private:
	/** Objects in tick order, divided into slices for the worker threads. */
	template <typename T>
	struct TTickSlices
	{
		TArray<T*> Order;
		/** Offset of the data to prefetch, in bytes from the start of each object in Order. */
		TArray<uint16> HotPlaces;
		/** Start index of each slice in Order, and the end index of the last slice */
		TArray<int32> Cuts;
		int32 SliceSize = 0;
		bool IsDirty = true;

		/** Updates the slices after a change. Directly connected buildings (`joined`) are put into the same slice. */
		void Update(const TArray<T*>& all, int32 sliceSize, const TSet<AQPBuildable*>& joined);
	};

	// Lists of buildings. Each building stores its own index for a fast removal.

	template <typename T>
	static void Enter(TArray<T>& list, auto place, auto* buildable)
	{
		buildable->*place = list.Add(buildable);
	}
	/** Removes the building by moving the last element to its index. Returns false if the building was not in the list. */
	template <typename T>
	static bool Leave(TArray<T>& list, auto place, auto* buildable)
	{
		const int32 index = buildable->*place;
		if (index == INDEX_NONE)
		{
			return false;
		}
		list.Last()->*place = index;
		buildable->*place = INDEX_NONE;
		list.RemoveAtSwap(index);
		return true;
	}

	void TickFactoryActors(float dt);
	void SetTickGroupCount(int32 count);
	void AddToTickGroup(AQPBuildable* buildable);
	void RemoveFromTickGroup(AQPBuildable* buildable);

	/** Sets the old default colors. Older saves contain only the colors that players have changed. */
	void SetupOldPalette();
	void StartRecolorPass();
	void MigrateColorSlots(int32 saveVersion);

	static uint8 mCurrentSubStep;
	static uint8 mCurrentSubStepMax;

	/** Defaults for machines without their own values: number of overclocking slots, and items that fit into the production boost slot. */
	UPROPERTY(EditDefaultsOnly)
	int32 mDefaultPotentialShardSlots = 3;
	UPROPERTY(EditDefaultsOnly)
	int32 mDefaultProductionShardSlotSize = 4;
	/** A location is near a base if at least mNumFactoriesNeededForCloseCheck buildings stand within mDistanceConsideredClose (cm). */
	UPROPERTY(EditDefaultsOnly)
	float mDistanceConsideredClose = 15000.f;
	UPROPERTY(EditDefaultsOnly)
	int32 mNumFactoriesNeededForCloseCheck = 5;

	/** Classes that show the preview of a skin themselves, besides belts, tracks and pipes. Other buildings use a temporary copy. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<AQPBuildable>> mPreviewSkinsOnBuildablesList;

	UPROPERTY()
	TArray<TObjectPtr<AQPBuildable>> mBuildables;
	FQPBuildableOctree mBuildableOctree{FVector::ZeroVector, 1048576.};
	TArray<AQPBuildableLightSource*> mLightSources;
	TArray<AQPBuildable*> mOccluderBuildables;

	TArray<AQPBuildable*> mFactoryBuildings;
	TTickSlices<AQPBuildable> mFactoryBuildingSlices;
	TArray<AQPBuildableConveyorAttachment*> mConveyorAttachments;
	TTickSlices<AQPBuildableConveyorAttachment> mConveyorAttachmentSlices;
	/** Buildings that pass items directly to another one. Both tick on the same worker thread. */
	TSet<AQPBuildable*> mJoinedBuildings;

	const TUniquePtr<FQPConveyorLines> mConveyorLines;

	UPROPERTY(EditDefaultsOnly)
	FFactoryTickFunction mFactoryTickFunction;
	UPROPERTY(EditDefaultsOnly)
	TArray<FDistanceBasedTickRate> mDistanceBasedTickRate;
	/** Has no effect. Exists for Blueprint classes that set it. */
	UPROPERTY(EditDefaultsOnly)
	float mSqDistanceForDetailCleanup = 1.0e7f;
	int32 mCurrentTickGroupCount = 0;

	/** Owns the instance managers. */
	UPROPERTY()
	TObjectPtr<AActor> mBuildableInstancesActor;
	/** Outer key: result of GetMeshMapName. Inner key: mesh and number of custom data floats */
	TMap<FName, TMap<TPair<const UStaticMesh*, uint8>, UQPColoredInstanceManager*>> mColoredInstances;
	/** Key: speed of the belt times 10, so that speeds with one decimal have different keys. */
	UPROPERTY()
	TMap<int32, TObjectPtr<UMaterialInstanceDynamic>> mConveyorTrackSpeedToMaterial;

	/** Build effect of classes without their own. Loaded only when needed, because its module may be loaded after this subsystem. */
	UPROPERTY(EditDefaultsOnly)
	TSoftClassPtr<AQPBuildEffectActor> mDefaultBuildEffect;
	/** Last effect actor that was spawned for each class. Buildings that are built at the same time share this actor. */
	UPROPERTY()
	TMap<TSubclassOf<AQPBuildEffectActor>, TObjectPtr<AQPBuildEffectActor>> mBuildEffectActorMap;

	/** Stores the Server_ID and the Client_ID that this computer has assigned last. */
	FNetConstructionID mNetConstructionIDCounter;
	/** Key: FNetConstructionID::Client_ID */
	UPROPERTY()
	TMap<uint16, TObjectPtr<AQPHologram>> mPendingConstructionHolograms;

	UPROPERTY(EditDefaultsOnly, SaveGame)
	TArray<FFactoryCustomizationColorSlot> mColorSlots_Data;
	/** Palettes of older saves, as bytes */
	UPROPERTY(SaveGame)
	FColor mColorSlotsPrimary[18];
	UPROPERTY(SaveGame)
	FColor mColorSlotsSecondary[18];
	/** Palettes of older saves, as linear colors */
	UPROPERTY(SaveGame)
	TArray<FLinearColor> mColorSlotsPrimary_Linear;
	UPROPERTY(SaveGame)
	TArray<FLinearColor> mColorSlotsSecondary_Linear;
	UPROPERTY(Transient)
	TArray<FLinearColor> mBuildableLightColorSlots;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPFactoryCustomizationCollection>> mCustomizationCollectionClasses;
	UPROPERTY(Transient)
	TMap<int32, TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch>> mSlotToSwatchDescMigrationMap;

	/** If false, existing buildings keep their colors when the palette changes. Has no other effect. */
	UPROPERTY(EditDefaultsOnly)
	bool mFactoryOptimizationEnabled = true;
	TArray<TWeakObjectPtr<AActor>> mActorsToRecolor;
	bool mColorSlotsChanged = false;
	TArray<TWeakObjectPtr<AActor>> mPreviewingCustomizationsList;
	/** Double, because a float becomes inexact after days. */
	double mFactorySimulationTime = 0.;
};
