#pragma once

#include "Buildables/QPBuildableOctree.h"
#include "Buildables/QPNetConstructionID.h"
#include "Containers/Map.h"
#include "Containers/Set.h"
#include "Customization/QPFactoryCustomizationData.h"
#include "FactoryTick/QPFactoryTickFunction.h"
#include "Framework/QPSubsystem.h"
#include "Saving/QPSaveInterface.h"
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

/** A cheat: buildings do nothing by themselves, and do not follow changes of the palette. In all worlds of the process. */
VARNHOLT_API extern bool GBuildableTickDisabled;

/** How often something far away is ticked. */
USTRUCT()
struct FDistanceBasedTickRate
{
	GENERATED_BODY()

	/** Squared once play has begun. */
	UPROPERTY(EditDefaultsOnly)
	float Distance = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float TickRate = 0.f;
};

/**
 * Knows every building of the world that is an actor, and runs their ticks. Each machine has its own; nothing of it is replicated.
 *
 * Buildings add themselves as they begin play and take themselves out as they end it. All of this belongs to the game thread, but
 * for the questions about the running step, which buildings ask from the factory workers.
 */
UCLASS()
class VARNHOLT_API AQPBuildableSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPBuildableSubsystem();
	~AQPBuildableSubsystem() override;

	/** Null for a world that is missing, going down, or not the game's. */
	static AQPBuildableSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPBuildableSubsystem* Get(const UObject* worldContext);

	// The registry (QPBuildableSubsystem.cpp).

	void AddBuildable(AQPBuildable* buildable);
	/** It stands in a room for drawing blueprints, so it enters none of the lists. */
	void OnDesignerBuildableSpawned(const AQPBuildable* buildable);
	void RemoveBuildable(AQPBuildable* buildable);

	const TArray<TObjectPtr<AQPBuildable>>& GetAllBuildablesRef() const { return mBuildables; }
	/** Appends those of a class or below it, in the order of the registry. */
	UFUNCTION(BlueprintCallable)
	void GetTypedBuildable(TSubclassOf<AQPBuildable> type, TArray<AQPBuildable*>& out_buildables) const;
	/** Appends those whose boxes touch a cube around the place. */
	void GetNearestBuildables(TArray<AQPBuildable*>& out_buildables, const FVector& location, float radius) const;
	/** Appends those that keep rain off and stand within that distance, whatever their height. */
	void GetOcclusionAffectingBuildebles(
		TArray<AQPBuildable*>& out_buildables, const FVector& location, float radius, bool parallel = true) const;
	/** Appends all buildings, and what draws those that are no actors. */
	void DebugGetFactoryActors(TArray<AActor*>& out_actors) const;
	/** 0 inside the building's box. */
	static float GetDistanceSqToBoundingBox(const FVector& point, const AQPBuildable* buildable);

	AQPPlayerController* GetLocalPlayerController() const;
	/** Whether the player at this machine hosts the game. A dedicated server has no such player. */
	bool IsServerSubSystem() const;

	int32 GetDefaultPotentialShardSlots() const { return mDefaultPotentialShardSlots; }
	int32 GetDefaultProductionShardSlotSize() const { return mDefaultProductionShardSlotSize; }
	/** Buildings of these classes are so large or so many-parted that a skin is tried on themselves, not on a copy. */
	const TArray<TSubclassOf<AQPBuildable>>& GetPreviewSkinsOnBuildableList() const { return mPreviewSkinsOnBuildablesList; }
	float GetDistanceConsideredClose() const { return mDistanceConsideredClose; }
	int32 GetNumFactoriesNeededForCloseCheck() const { return mNumFactoriesNeededForCloseCheck; }

	// The factory tick (FactoryTick/QPFactoryTick.cpp).

	void RegisterFactoryTickFunction(bool shouldRegister);
	/** Cuts the frame's time into equal steps and runs them. */
	void TickFactory(float dt, ELevelTick tickType);
	/** Two buildings hand items to each other without a conveyor between them: from now on one worker ticks both. */
	void AddJoinedBuildings(AQPBuildable* one, AQPBuildable* other);
	/** Which step of the frame this is, from 0. Any thread. */
	static uint8 GetCurrentSubStepIteration() { return mCurrentSubStep; }
	static uint8 GetLastSubStepIteration() { return mCurrentSubStepMax; }
	/** For what buildings do once a frame. Any thread. */
	static bool IsLastFactorySubStep() { return mCurrentSubStep == mCurrentSubStepMax; }
	/** Seconds that this factory has run. */
	float GetFactorySimulationTime() const { return float(mFactorySimulationTime); }

	/** Which conveyors are joined end to end, and what moves their items. */
	FQPConveyorLines& GetConveyorLines() const { return *mConveyorLines; }

	// Building (QPBuildableConstruction.cpp).

	/** Names something that is built from this machine. */
	FNetConstructionID GetNewNetConstructionID();
	/** Server: adds its own number to what a player has named. */
	void GetNewNetConstructionID(FNetConstructionID& id);
	/** The caller says what it needs to know, and then finishes spawning. */
	AQPBuildable* BeginSpawnBuildable(TSubclassOf<AQPBuildable> inClass, const FTransform& inTransform);
	/** The same one for all buildings of this frame that want its class, unless one wants it for itself. Null when nobody plays any. */
	static AQPBuildEffectActor* RequestBuildEffectActor(const UObject* worldContext, TSubclassOf<AQPBuildEffectActor> type,
		const FTransform& transform, AActor* instigator, bool forceSolo = false);

	// How buildings are drawn (QPBuildableRendering.cpp).

	/** Draws all meshes that look like this one. Null for one without a mesh. */
	UQPColoredInstanceManager* GetColoredInstanceManager(const UQPColoredInstanceMeshProxy* proxy);
	/** The same for meshes of one name with the same materials. */
	static FName GetMeshMapName(const UStaticMesh* mesh, const UMeshComponent* component);
	/** Draws buildings that much farther away than usual. 0 = however far. */
	void UpdateBuildableCullDistances(float newFactor);
	/** Belts show their items as the player's option has it, from now on. */
	UFUNCTION(BlueprintCallable)
	void UpdateConveyorRenderType(FString option);
	/** By which the material of a track knows how fast it runs. */
	static const FName MaterialParameter_ConveyorSpeed;
	/** The track of belts, shared by those that run equally fast. */
	UMaterialInstanceDynamic* GetConveyorBelTrackMaterialFromSpeed(float speed, UMaterialInterface* parent);
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;
	/** On the machine of a player who builds elsewhere: a copy of the preview stands there until the building arrives. */
	void SpawnPendingConstructionHologram(
		const FNetConstructionID& netConstructionID, AQPHologram* templateHologram, AQPBuildGun* buildGun);
	void AddPendingConstructionHologram(const FNetConstructionID& netConstructionID, AQPHologram* hologram);
	/** The building is there, or will never be. Nothing happens for an id without one. */
	void RemovePendingConstructionHologram(const FNetConstructionID& netConstructionID)
	{
		RemovePendingConstructionHologramForLightweight(netConstructionID.Client_ID);
	}
	/** Client: something has arrived. If this player built it, the copy of the preview goes. Others count theirs by the same numbers. */
	void RemoveOwnPendingConstructionHologram(const FNetConstructionID& id);
	/** The same for what arrives without an actor. */
	void RemovePendingConstructionHologramForLightweight(uint16 clientID);

	// The palette of the world (QPBuildableColors.cpp). The game state carries it to clients.

	/** The first for a slot that does not exist. */
	UFUNCTION(BlueprintPure)
	const FFactoryCustomizationColorSlot& GetColorSlot_Data(uint8 index) const;
	/** Everything painted with the slot follows within the next frames. */
	UFUNCTION(BlueprintCallable)
	void SetColorSlot_Data(uint8 index, const FFactoryCustomizationColorSlot& color);
	/** Black for a slot that does not exist. */
	UFUNCTION(BlueprintPure)
	FLinearColor GetBuildableLightColorSlot(int32 index) const;
	UFUNCTION(BlueprintPure)
	TArray<FLinearColor> GetBuildableLightColorSlots() const { return mBuildableLightColorSlots; }
	UFUNCTION(BlueprintPure)
	int32 GetNumBuildableLightColorSlots() const { return mBuildableLightColorSlots.Num(); }
	void BuildableLightColorSlotsUpdated(const TArray<FLinearColor>& colors);

	/** All descriptors of that kind, or null. */
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPFactoryCustomizationCollection> GetCollectionForCustomizationClass(
		TSubclassOf<UQPFactoryCustomizationDescriptor> customizationClass) const;
	/** For buildings from the time before swatches. */
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> GetMigrationSwatchForSlot(int32 slot) const;

	/** Shows how something would look, until it is cleared. */
	void ApplyCustomizationPreview(IQPColorInterface* colorable, const FFactoryCustomizationData& customizationData);
	void ClearCustomizationPreview(IQPColorInterface* colorable);
	void ClearAllCustomizationPreviews();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float dt) override;
	bool ShouldSave_Implementation() const override { return true; }
	void PreLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** Before it begins to play. */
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
	/** Things of one kind in the order of their ticks, cut into slices for the workers. Built again at the next tick after a change. */
	template <typename T>
	struct TTickSlices
	{
		TArray<T*> Order;
		/** For each, where in it lies what its step needs: the pass fetches that beforehand. */
		TArray<uint16> HotPlaces;
		/** Where each slice begins, and where the last one ends. */
		TArray<int32> Cuts;
		int32 SliceSize = 0;
		bool IsDirty = true;

		/** Those that are joined stay in one slice. */
		void Update(const TArray<T*>& all, int32 sliceSize, const TSet<AQPBuildable*>& joined);
	};

	// Buildings know their places in the lists, so that one of many leaves as fast as one of few.

	template <typename T>
	static void Enter(TArray<T>& list, auto place, auto* buildable)
	{
		buildable->*place = list.Add(buildable);
	}
	/** The last one takes over its place. False if it was not in the list. */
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

	/** What saves leave out because it never changed. */
	void SetupOldPalette();
	void StartRecolorPass();
	/** Older saves hold the palette in other forms. */
	void MigrateColorSlots(int32 saveVersion);

	static uint8 mCurrentSubStep;
	static uint8 mCurrentSubStepMax;

	/** Of machines whose class does not say otherwise. */
	UPROPERTY(EditDefaultsOnly)
	int32 mDefaultPotentialShardSlots = 3;
	UPROPERTY(EditDefaultsOnly)
	int32 mDefaultProductionShardSlotSize = 4;
	/** How near a building has to be for a place to count as near a base, and how many of them it takes. */
	UPROPERTY(EditDefaultsOnly)
	float mDistanceConsideredClose = 15000.f;
	UPROPERTY(EditDefaultsOnly)
	int32 mNumFactoriesNeededForCloseCheck = 5;

	/** Belts, tracks and pipes join it in any case. */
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
	/** Who hands items on without a conveyor between, or once did. */
	TSet<AQPBuildable*> mJoinedBuildings;

	const TUniquePtr<FQPConveyorLines> mConveyorLines;

	UPROPERTY(EditDefaultsOnly)
	FFactoryTickFunction mFactoryTickFunction;
	UPROPERTY(EditDefaultsOnly)
	TArray<FDistanceBasedTickRate> mDistanceBasedTickRate;
	int32 mCurrentTickGroupCount = 0;

	/** Carries what draws buildings. */
	UPROPERTY()
	TObjectPtr<AActor> mBuildableInstancesActor;
	/** By name, and then by the mesh itself and by how many numbers each instance has for its materials. */
	TMap<FName, TMap<TPair<const UStaticMesh*, uint8>, UQPColoredInstanceManager*>> mColoredInstances;
	/** By the speed in tenths. */
	UPROPERTY()
	TMap<int32, TObjectPtr<UMaterialInstanceDynamic>> mConveyorTrackSpeedToMaterial;

	/** For classes without one of their own. Loaded with the first building: its events may be bodies of a later module. */
	UPROPERTY(EditDefaultsOnly)
	TSoftClassPtr<AQPBuildEffectActor> mDefaultBuildEffect;
	/** The last one of each class. */
	UPROPERTY()
	TMap<TSubclassOf<AQPBuildEffectActor>, TObjectPtr<AQPBuildEffectActor>> mBuildEffectActorMap;

	/** The highest numbers that this machine has given as server and as client. */
	FNetConstructionID mNetConstructionIDCounter;
	/** By the number that this machine gave. */
	UPROPERTY()
	TMap<uint16, TObjectPtr<AQPHologram>> mPendingConstructionHolograms;

	UPROPERTY(EditDefaultsOnly, SaveGame)
	TArray<FFactoryCustomizationColorSlot> mColorSlots_Data;
	/** The palettes of older saves: bytes, then linear colours. */
	UPROPERTY(SaveGame)
	FColor mColorSlotsPrimary[18];
	UPROPERTY(SaveGame)
	FColor mColorSlotsSecondary[18];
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

	/** Off: what is built keeps its colours when the palette changes. */
	UPROPERTY(EditDefaultsOnly)
	bool mFactoryOptimizationEnabled = true;
	/** What still has to follow a change of the palette, from the end. */
	TArray<TWeakObjectPtr<AActor>> mActorsToRecolor;
	bool mColorSlotsChanged = false;
	TArray<TWeakObjectPtr<AActor>> mPreviewingCustomizationsList;
	/** Exact also after days. */
	double mFactorySimulationTime = 0.;
};
