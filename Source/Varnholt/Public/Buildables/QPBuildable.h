#pragma once

#include "Buildables/QPAttachmentPoint.h"
#include "Buildables/QPDismantleInterface.h"
#include "Buildables/QPFactoryClipboardInterface.h"
#include "Buildables/QPNetConstructionID.h"
#include "Common/QPClearanceInterface.h"
#include "Common/QPSaveInterface.h"
#include "Common/QPUseableInterface.h"
#include "Customization/QPColorInterface.h"
#include "Customization/QPSwatchGroup.h"
#include "Environment/QPRainOcclusion.h"
#include "FactoryTick/QPFactoryTickFunction.h"
#include "GameFramework/Actor.h"
#include "Math/GenericOctree.h"
#include "ProxmeshInterface.h"
#include "Templates/Atomic.h"
#include "QPBuildable.generated.h"

class AQPBlueprintProxy;
class AQPBuildableBlueprintDesigner;
class AQPBuildableWire;
class AQPBuildEffectActor;
class AQPDecorationTemplate;
class AQPHologram;
class AQPPlayerController;
class UMeshComponent;
class UQPBuildableSparseDataObject;
class UQPCircuitConnectionComponent;
class UQPFactoryConnectionComponent;
class UQPInteractWidget;
class UQPMaterialEffect_Build;
class UQPRecipe;
class UStaticMesh;
class UStaticMeshComponent;
enum class EProductionStatus : uint8;
struct FPoolHandle;

DECLARE_MULTICAST_DELEGATE_OneParam(FOnProductionStatusChanged, EProductionStatus);

/**
 * Base class of everything that players build and that stays where it was built.
 *
 * A building belongs to the world's buildable subsystem from BeginPlay until it is dismantled. Factory buildings work in `Factory_Tick`, on
 * a worker thread.
 *
 * Simple (lightweight) buildings have an actor only while it is needed, for example while a player aims at them. Otherwise, they are only
 * records in AQPLightweightBuildableSubsystem.
 */
UCLASS()
class VARNHOLT_API AQPBuildable : public AActor,
								  public IQPDismantleInterface,
								  public IQPSaveInterface,
								  public IQPColorInterface,
								  public IQPUseableInterface,
								  public IQPFactoryClipboardInterface,
								  public IProxmeshInterface,
								  public IQPClearanceInterface
{
	GENERATED_BODY()
public:
	AQPBuildable();

	// Lifetime (QPBuildable.cpp)

	void PostInitProperties() override;
	void OnConstruction(const FTransform& transform) override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool IsNetRelevantFor(const AActor* realViewer, const AActor* viewTarget, const FVector& srcLocation) const override;
	/** Writes nothing, because a line for each building would fill the screen. */
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override {}

	void Serialize(FArchive& archive) override;
	bool ShouldSave_Implementation() const override { return !mIsDismantled && !mIsLightweightTemporary; }
	bool NeedTransform_Implementation() override { return true; }
	void PostSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** Set by the build gun before BeginPlay */
	void SetBuiltWithRecipe(TSubclassOf<UQPRecipe> recipe) { mBuiltWithRecipe = recipe; }
	TSubclassOf<UQPRecipe> GetBuiltWithRecipe() const { return mBuiltWithRecipe; }
	/** Returns the descriptor of the building: the first product of its recipe. Null if there is no recipe. */
	TSubclassOf<UQPItemDescriptor> GetBuiltWithDescriptor() const;
	/**
	 * Copies colors, settings, blueprint and designer of `old`, which this new building replaces. Called on the server, before BeginPlay.
	 *
	 * Then the caller moves the contents by calling Upgrade on the old building, and dismantles it.
	 */
	virtual void TakePlaceOf(const AQPBuildable& old, TSubclassOf<UQPRecipe> recipe);
	void SetNetConstructionID(const FNetConstructionID& id) { mNetConstructionID = id; }
	const FNetConstructionID& GetNetConstructionID() const { return mNetConstructionID; }
	/** Sets the class that the player selected. The building can be a variant of this class, for example an angled wall. */
	void SetOriginalBuildableVariant(TSubclassOf<AQPBuildable> variant) { mOriginalBuildableVariant = variant; }
	/** Returns null if the recipe makes no building. */
	static TSubclassOf<AQPBuildable> GetBuildableClassFromRecipe(TSubclassOf<UQPRecipe> recipe);

	/** Sets the name for all buildings of the class. Does nothing if the class is null. */
	UFUNCTION(BlueprintCallable)
	static void SetBuildableDisplayName(TSubclassOf<AQPBuildable> inClass, FText displayName);

	/** Sets the building of which this one is a part. A part can only be dismantled with its parent. */
	UFUNCTION(BlueprintCallable)
	void SetParentBuildableActor(AActor* parent) { mParentBuildableActor = parent; }
	UFUNCTION(BlueprintPure)
	AActor* GetParentBuildableActor() const { return mParentBuildableActor; }

	/** Measured on BeginPlay */
	const FBox& GetCachedBounds() const { return mCachedBounds; }
	/** Returns the bounds that the instanced meshes of a building have at this transform. Can be called on class defaults. */
	FBox GetInstanceBounds(const FTransform& at) const;
	bool ShouldModifyWorldGrid() const { return mShouldModifyWorldGrid; }
	const UQPBuildableSparseDataObject* GetBuildableSparseData() const { return mBuildableSparseDataCDO; }
	/** Returns false if the class has invalid defaults. out_message then describes the mistake. */
	virtual bool VerifyDefaults(FString& out_message) const;
	/** Returns true if the building counts toward a base, which is an area with many buildings. */
	UFUNCTION(BlueprintNativeEvent)
	bool ShouldBeConsideredForBase();
	virtual bool ShouldBeConsideredForBase_Implementation() { return true; }
	/** Returns how much the building counts toward a base. An area with a sum of 5 is a base. */
	UFUNCTION(BlueprintNativeEvent)
	float GetConsideredForBaseWeight();
	virtual float GetConsideredForBaseWeight_Implementation() { return mIsConsideredForBaseWeightValue; }

	// Factory

	/**
	 * Runs one factory step on a worker thread, in parallel with other buildings. May only change this building, take items through its
	 * inputs, call thread-safe functions, and post tasks to the game thread.
	 */
	virtual void Factory_Tick(float dt);
	/** Calls Factory_Tick, unless `tickType` is LEVELTICK_ViewportsOnly. */
	void TickFactory(float dt, ELevelTick tickType);
	UFUNCTION(BlueprintImplementableEvent)
	void Factory_ReceiveTick(float dt);
	/** Enables or disables the normal ticks of the actor and its components. Factory buildings only need Factory_Tick. */
	void EnablePrimaryTickFunctions(bool enable);

	/**
	 * Called by a neighbor, on its worker thread, to take an item. Only used for outputs that have no inventory.
	 *
	 * @param out_OffsetBeyond   Distance that the item has moved past the output
	 */
	UFUNCTION(BlueprintNativeEvent)
	bool Factory_GrabOutput(UQPFactoryConnectionComponent* connection, FInventoryItem& out_item, float& out_OffsetBeyond,
		TSubclassOf<UQPItemDescriptor> type);
	virtual bool Factory_GrabOutput_Implementation(UQPFactoryConnectionComponent* connection, FInventoryItem& out_item,
		float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type)
	{
		return false;
	}
	/** Appends the items that a connected building could take from this output. */
	UFUNCTION(BlueprintNativeEvent)
	bool Factory_PeekOutput(const UQPFactoryConnectionComponent* connection, TArray<FInventoryItem>& out_items,
		TSubclassOf<UQPItemDescriptor> type) const;
	virtual bool Factory_PeekOutput_Implementation(const UQPFactoryConnectionComponent* connection,
		TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type) const
	{
		return false;
	}
	/** Returns the maximum number of items that the building would take in `delta` seconds. */
	virtual uint8 MaxNumGrab(float delta) const { return 0; }
	/** Estimates MaxNumGrab. May only read values that Factory_Tick does not change, because other buildings call it on worker threads. */
	virtual uint8 EstimatedMaxNumGrab_Threadsafe(float delta) const { return 0; }
	/** Broadcast on the game thread by buildings that have a production status. */
	FOnProductionStatusChanged mOnProductionStatusChanged;

	/** Called on the game thread when one of the building's factory connections was connected or disconnected. */
	virtual void OnFactoryConnectionChanged(UQPFactoryConnectionComponent* connection);
	uint8 GetNumFactoryConnections() const;
	uint8 GetNumFactoryOuputConnections() const;
	uint8 GetNumPowerConnections() const;
	/** Numbers of connections, counted on BeginPlay */
	uint8 GetNumPowerConnectionsCached() const { return mCachedNumPowerConnections; }
	uint8 GetNumFactoryOutputsCached() const { return mCachedNumFactoryOutputs; }

	// Interaction with players (QPBuildableUse.cpp)

	bool IsUseable_Implementation() const override { return mIsUseable; }
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void OnUseStop_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
	void RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;
	void UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;
	/** Server: players who have the building's window open */
	const TArray<TObjectPtr<AQPCharacterPlayer>>& GetInteractingPlayers() const { return mInteractingPlayers; }
	bool GetToggleDormancyOnInteraction() const { return mToggleDormancyOnInteraction; }
	UFUNCTION(BlueprintCallable)
	TSubclassOf<UQPInteractWidget> GetInteractWidgetClass() const { return mInteractWidgetClass; }
	/** Called when a player holds the end of a wire near one of the building's connections. */
	virtual void StartIsLookedAtForConnection(
		AQPCharacterPlayer* byCharacter, UQPCircuitConnectionComponent* overlappingConnection);
	virtual void StopIsLookedAtForConnection(AQPCharacterPlayer* byCharacter);
	/** Returns true if players can select this kind of building by sampling it with the build gun. */
	UFUNCTION(BlueprintNativeEvent)
	bool CanBeSampled() const;
	virtual bool CanBeSampled_Implementation() const;

	// Dismantling (QPBuildableDismantle.cpp)

	bool CanDismantle_Implementation() const override;
	void GetDismantleRefund_Implementation(TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const override;
	FVector GetRefundSpawnLocationAndArea_Implementation(const FVector& aimHitLocation, float& out_radius) const override;
	void GetDismantleDependencies_Implementation(TArray<AActor*>& out_dismantleDependencies) const override;
	FText GetDismantleDisplayName_Implementation(AQPCharacterPlayer* byCharacter) const override { return mDisplayName; }
	void Dismantle_Implementation() override;
	bool GetIsDismantled() const override { return mIsDismantled; }
	void StartIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter) override;
	void StopIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter) override;
	/** Server: true if the building will be dismantled in this frame. Belts and pipes are then no longer merged with it. */
	bool IsAboutToBeDismantled() const { return mMarkedForDismantle; }
	void SetMarkedForDismantle() { mMarkedForDismantle = true; }
	/** Client: true while the server has not yet answered the request to dismantle the building. */
	bool GetIsPendingDismantleRemoval() const { return mIsPendingDismantleRemoval; }
	void SetIsPendingDismantleRemoval(bool isPending) { mIsPendingDismantleRemoval = isPending; }
	/** Server: destroys the actor after a delay, so that all clients are notified first. */
	void TurnOffAndDestroy();
	/** Implemented by Blueprint classes that refund further items. Appends these items. */
	UFUNCTION(BlueprintImplementableEvent)
	void GetDismantleBlueprintReturns(TArray<FInventoryStack>& out_returns) const;

	/** Returns the cost factor of a long building: length / costInterval, rounded, but at least 1. */
	static int32 GetCostMultiplierForLength(float length, float costInterval);
	/** Returns false for NaN, and for more than 10 km. Only a damaged or edited file contains buildings of such a length. */
	static bool IsPossibleLength(double length) { return length <= 1e6; }
	/** For statistics. Stat_Cost appends the cost of the building, Stat_StockInventory appends the items in its inventories. */
	void Stat_Cost(TArray<FItemAmount>& out_amounts) const;
	void Stat_StockInventory(TArray<FItemAmount>& out_amounts) const;

	// Customization (QPBuildableCustomization.cpp)

	bool GetCanBeColored_Implementation() override { return mAllowColoring; }
	bool GetCanBePatterned_Implementation() override { return mAllowPatterning; }
	FFactoryCustomizationData GetCustomizationData_Implementation() override { return mCustomizationData; }
	void SetCustomizationData_Implementation(const FFactoryCustomizationData& customizationData) override;
	void ApplyCustomizationData_Implementation(const FFactoryCustomizationData& customizationData) override;
	FFactoryCustomizationData& GetCustomizationData_Native() override { return mCustomizationData; }
	void SetCustomizationData_Native(const FFactoryCustomizationData& customizationData, bool fullOverride) override;
	void ApplyCustomizationData_Native(const FFactoryCustomizationData& customizationData) override;
	TSubclassOf<UQPFactorySkinActorData> GetFactorySkinClass_Implementation() override { return mFactorySkinClass; }
	TSubclassOf<UQPFactorySkinActorData> GetFactorySkinClass_Native() override { return mFactorySkinClass; }
	TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> GetActiveSkin_Implementation() override { return GetActiveSkin_Native(); }
	TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> GetActiveSkin_Native() override { return mCustomizationData.SkinDesc; }
	void StartIsAimedAtForColor_Implementation(AQPCharacterPlayer* byCharacter, bool isValid) override;
	void StopIsAimedAtForColor_Implementation(AQPCharacterPlayer* byCharacter) override;
	bool IsColorApplicationDeferred() override { return false; }
	bool CanApplyDeferredColorToBuildable(const FVector& hitLocation, const FVector& hitNormal,
		TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch, AQPPlayerController* playerController) override
	{
		return false;
	}
	void ApplyDeferredColorToBuildable(const FVector& hitLocation, TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch,
		AQPPlayerController* playerController) override
	{
	}
	/** Returns the swatch of a new building. Needs a world context if it is called on class defaults, which have no world. */
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> GetDefaultSwatchCustomizationOverride(
		const UObject* worldContext) const;
	/** Returns the brightness of lamps and screens, from 0 to 1. Subclasses that need power return 0 while they have none. */
	virtual float GetEmissivePower() const { return 1; }
	/** Sends the emissive power to the meshes. Called on the game thread. */
	UFUNCTION()
	void ApplyHasPowerCustomData();
	/** Returns the meshes whose name contains "MainMesh". The result of the first successful search is cached. */
	UFUNCTION(BlueprintCallable)
	const TArray<TObjectPtr<UMeshComponent>>& GetMainMeshes();

	// Build and dismantle effects (QPBuildableEffects.cpp)

	/** Requests the build effect, which starts in BeginPlay. `instigator` is the actor that has built the building. */
	UFUNCTION(BlueprintCallable)
	virtual void PlayBuildEffects(AActor* instigator);
	UFUNCTION(BlueprintCallable)
	virtual void PlayBuildEffectActor(AActor* instigator);
	/** Joins the effect that all buildings of a blueprint share. The return value is not used. */
	virtual bool HandleBlueprintSpawnedBuildEffect(AQPBuildEffectActor* buildEffectActor);
	/** Plays the effect. Then the actor is hidden on all computers, and destroyed by the server. */
	void PlayDismantleEffects();
	virtual bool ShouldSkipBuildEffect() { return mSkipBuildEffect; }
	UFUNCTION(BlueprintPure)
	bool IsPlayingBuildEffect() const { return mIsPlayingBuildEffect; }
	void SetIsPlayingBuildEffect(bool isPlaying) { mIsPlayingBuildEffect = isPlaying; }
	void SetIsPlayingBlueprintBuildEffect(bool isPlaying) { mIsPlayingBlueprintBuildEffect = isPlaying; }
	UQPMaterialEffect_Build* GetActiveBuildEffect() const { return mActiveBuildEffect; }
	AQPBuildEffectActor* GetBuildEffectActor() const { return mBuildEffectActor; }
	void SetBuildEffectActor(AQPBuildEffectActor* effect) { mBuildEffectActor = effect; }
	UFUNCTION(BlueprintNativeEvent)
	TSoftClassPtr<UQPMaterialEffect_Build> GetBuildEffectTemplate() const;
	virtual TSoftClassPtr<UQPMaterialEffect_Build> GetBuildEffectTemplate_Implementation() const;
	UFUNCTION(BlueprintNativeEvent)
	TSoftClassPtr<UQPMaterialEffect_Build> GetDismantleEffectTemplate() const;
	virtual TSoftClassPtr<UQPMaterialEffect_Build> GetDismantleEffectTemplate_Implementation() const;
	/** Creates meshes that replace the building's own ones while an effect changes their materials. */
	UFUNCTION(BlueprintCallable)
	TArray<UStaticMeshComponent*> CreateBuildEffectProxyComponents();
	UFUNCTION(BlueprintCallable)
	void DestroyBuildEffectProxyComponents();
	/** Shows or hides the actor, its instances and its decorations. Can only be called after BeginPlay. */
	UFUNCTION(BlueprintCallable)
	void SetBuildableHiddenInGame(bool hidden);
	UFUNCTION(BlueprintNativeEvent)
	void PlayConstructSound();
	virtual void PlayConstructSound_Implementation();
	UFUNCTION(BlueprintNativeEvent)
	void PlayDismantleSound();
	virtual void PlayDismantleSound_Implementation();
	/** Returns the mesh at which the effects of boosted production are placed. */
	UFUNCTION(BlueprintNativeEvent)
	void GetAlienOverClockingSourceMesh(UStaticMesh*& out_mesh, FTransform& out_transform);
	virtual void GetAlienOverClockingSourceMesh_Implementation(UStaticMesh*& out_mesh, FTransform& out_transform)
	{
		out_mesh = nullptr;
		out_transform = FTransform::Identity;
	}

	// Lightweight buildings (QPBuildableLightweight.cpp)

	/** Returns true if buildings of this class are lightweight buildings, which are stored as records without an actor. */
	virtual bool ManagedByLightweightBuildableSubsystem() const;
	/** Returns true if this building becomes a lightweight building. False on clients, and for buildings in a blueprint designer. */
	bool ShouldConvertToLightweight() const;
	/** Makes this actor temporarily represent a lightweight building. `handles` are its mesh instances. Called before BeginPlay. */
	void SetIsLightweightTemporary(const TArray<FInstanceHandle*>& handles, int32 runtimeDataIndex);
	bool GetIsLightweightTemporary() const { return mIsLightweightTemporary; }
	/** Called when the actor no longer represents a lightweight building. */
	void SetIsStaleLightweightTemporary() { mIsStaleLightweightTemporary = true; }
	/** True while the temporary actor must not be removed, because a player has selected it for dismantling */
	bool GetBlockCleanupOfTemporary() const { return mBlockCleanupOfTemporary; }
	void SetBlockCleanupOfTemporary(bool block) { mBlockCleanupOfTemporary = block; }
	/** Index of the lightweight building that this temporary actor represents, or -1 */
	int32 GetRuntimeDataIndex() const { return mRuntimeDataIndex; }
	/** Server: has to be called before the temporary actor gets new colors. Otherwise, its lightweight building keeps the old colors. */
	void SetTemporaryHasModifiedCustomizationData() { mTemporaryHasModifiedCustomizationData = true; }
	UProxmeshDataObject* GetLightweightInstanceData() const { return mInstanceDataCDO; }

	// Rain occlusion (QPBuildableOcclusion.cpp)

	bool DoesAffectOcclusionSystem() const { return mAffectsOcclusion; }
	EQPRainOcclusionShape GetOcclusionShape() const { return mOcclusionShape; }
	float GetOcclusionShapeCustomScaleOffset() const { return mScaleCustomOffset; }
	EQPRainOcclusionShapeScaling GetOcclusionShapeCustomScalingMode() const { return mCustomScaleType; }
	UStaticMesh* GetCustomOcclusionShape() const { return mCustomOcclusionShape; }
	const TArray<FBox>& GetOcclusionBoxes() const { return GetClassDefaults().mOcclusionBoxInfo; }
	/** Can be called on worker threads while the game thread waits. */
	virtual FSimpleBuildingInfo GetRainOcclusionShape() const;
	/** Like GetRainOcclusionShape, but for a lightweight building at that location. Called on class defaults. */
	FSimpleBuildingInfo GetRainOcclusionShapeAt(const FTransform& place) const;

	// Instances and clearance (QPBuildableInstances.cpp)

	/** Calls SetupInstances, unless the instances exist already. */
	void CallSetupInstances(bool initialHidden);
	UFUNCTION(BlueprintNativeEvent)
	void SetupInstances(bool initialHidden);
	virtual void SetupInstances_Implementation(bool initialHidden) { SetupInstances_Native(initialHidden); }
	UFUNCTION(BlueprintNativeEvent)
	void RemoveInstances();
	virtual void RemoveInstances_Implementation() { RemoveInstances_Native(); }
	void ToggleInstanceVisibility(bool visible);

	bool DoesContainLightweightInstances_Implementation() override { return DoesContainLightweightInstances_Native(); }
	/** Returns true if the building has instanced meshes, or legs (see UQPFactoryLegsComponent). */
	virtual bool DoesContainLightweightInstances_Native() const;
	TArray<FInstanceData> GetActorLightweightInstanceData_Implementation() override;
	FTransform GetLightweightInstanceActorTransform_Implementation() override { return GetActorTransform(); }
	void PostLazySpawnInstances_Implementation() override { OnRep_CustomizationData(); }
	FInstanceHandleArray GetLightweightInstanceHandles() override { return {mInstanceHandles}; }
	/** Returns the scale of the building's instanced meshes. Beams, for example, return a larger scale if they are longer. */
	virtual FVector GetInstanceScale() const { return FVector::OneVector; }

	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override { out_data.Append(GetClearance()); }
	/** Adds clearance only to this building, and not to its class. Clearance is space that other buildings have to leave free. */
	void AddClearanceData(const FQPClearanceData& data);
	void AddClearanceData(const TArray<FQPClearanceData>& data);
	void ResetClearanceData();
	/** In the building's space. Invalid if the building has no clearance. */
	UFUNCTION(BlueprintPure)
	FBox GetCombinedClearanceBox() const;

	// Attachment points (QPBuildableAttachmentPoints.cpp)

	/** The pointers are valid as long as the building exists. */
	virtual void GetAttachmentPoints(TArray<const FQPAttachmentPoint*>& out_points) const;
	/** @param owner   This building, or the preview that calls this function on the class defaults */
	void CreateAttachmentPointsFromComponents(TArray<FQPAttachmentPoint>& out_points, AActor* owner) const;
	UFUNCTION(BlueprintPure)
	bool ShouldShowAttachmentPointVisuals() const { return mShouldShowAttachmentPointVisuals; }

	// Previews and blueprints

	/** Returns true if the alignment guidelines of the preview end at this building. Guidelines pass through belts, pipes and tracks. */
	virtual bool ShouldBlockGuidelinePathForHologram(const AQPHologram* hologram) const { return true; }
	/** Returns true if previews can line up with the center of the building. */
	virtual bool ShouldShowCenterGuidelinesForHologram(const AQPHologram* hologram) const { return false; }
	virtual void PreSerializedToBlueprint() {}
	virtual void PostSerializedToBlueprint() {}
	/** If isBlueprintWorld is true, BeginPlay is not called. */
	virtual void PostSerializedFromBlueprint(bool isBlueprintWorld = false);
	/** Sets the blueprint designer in which the building stands. Has to be called on the server, before BeginPlay. */
	void SetInsideBlueprintDesigner(AQPBuildableBlueprintDesigner* designer);
	AQPBuildableBlueprintDesigner* GetBlueprintDesigner() const { return mBlueprintDesigner; }
	/** Blueprint with which the building was placed, or null */
	AQPBlueprintProxy* GetBlueprintProxy() const { return mBlueprintProxy; }
	void SetBlueprintProxy(AQPBlueprintProxy* proxy) { mBlueprintProxy = proxy; }
	int32 GetBlueprintBuildEffectID() const { return mBlueprintBuildEffectID; }
	void SetBlueprintBuildEffectID(int32 id) { mBlueprintBuildEffectID = id; }

	/** Class that contains the lights, meshes and other components that decorate the building */
	TSubclassOf<AQPDecorationTemplate> GetDecorationTemplate() const { return mDecoratorClass; }
	/** Handles of the pooled lights and meshes that FQPBackgroundThread manages for the building */
	const TArray<FPoolHandle*>& GetPoolHandles() const { return mPoolHandles; }
	/** Returns false if the lights and meshes in GetPoolHandles() have to be hidden, for example because a lamp is off. */
	virtual bool GetPoolHandleInitialState() const { return true; }

	// Decorations that exist only while a player is near (QPBuildableDecorations.cpp)

	/** Called when a player comes near. Creates the components, unless they exist already. Always returns true. */
	bool CreateDecoratorSignificantComponents(AQPPlayerController* controller);
	/** Called when a player leaves. Removes the components if no other player is near. */
	void TryRemoveDecoratorSignificantComponents(AQPPlayerController* controller);
	virtual void RemoveDecoratorSignificantComponents();

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPHologram> mHologramClass;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mDisplayName;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mDescription;

	/**
	 * Settings for Factory_Tick, which the buildable subsystem calls. Subclasses that need Factory_Tick set bCanEverTick of this member.
	 */
	UPROPERTY(EditDefaultsOnly)
	FFactoryTickFunction mFactoryTickFunction;

protected:
	/**
	 * Replicates members after a change, even if the building is dormant: `MarkChanged(mNumStrokes);`. Can be called on any thread.
	 *
	 * Factory buildings use `MarkShownValueDirty` for values that only the building's window shows.
	 */
	template <typename... MemberTypes>
	void MarkChanged(MemberTypes&... members) const
	{
		(MarkMemberChanged(&members, sizeof(members)), ...);
		WakeForChange();
	}
	/** Schedules one call of TellOfChanges on the game thread, even if called repeatedly. Can be called on any thread. */
	void TellSoon() const;
	/** Called on the game thread after TellSoon. Override this function to notify other objects that the building has changed. */
	virtual void TellOfChanges() { WakeForChange(); }

	/** Makes the server send the values of the building's power circuits to the player. */
	void RegisterInteractingPlayerWithCircuit(AQPCharacterPlayer* player);
	/** Closes all UI windows that show this building on this computer. */
	void CloseAllInteractUIsWithBuildable() const;
	void UnregisterInteractingPlayerWithCircuit(AQPCharacterPlayer* player);

	/** Returns the factor by which the ingredients of the recipe are multiplied for the refund. */
	virtual int32 GetDismantleRefundReturnsMultiplier() const { return 1; }
	/** Appends the items in the building's inventories. Fluids are lost. */
	virtual void GetDismantleInventoryReturns(TArray<FInventoryStack>& out_returns) const;
	virtual void SetupInstances_Native(bool initialHidden);
	/** RemoveInstances_Native removes the instances again. */
	void SpawnInstances(const TArray<FInstanceData>& instances, bool initialHidden);
	virtual void RemoveInstances_Native();

	// Steps of the build effect that subclasses can override

	/** BeginPlay calls the first of the next two functions if bForceLegacyBuildEffect is true, otherwise the second. */
	virtual void ExecutePlayBuildEffects();
	UFUNCTION()
	virtual void ExecutePlayBuildActorEffects();
	virtual void OnBuildEffectFinished();
	UFUNCTION()
	virtual void OnBuildEffectActorFinished();
	virtual void OnDismantleEffectFinished();
	UFUNCTION(BlueprintImplementableEvent)
	void K2_OnBuildEffectFinished();
	/** Outlines the building on this computer while the request to dismantle it is pending. */
	virtual void TogglePendingDismantleMaterial(bool enabled);

	/** Called for each component that CreateDecoratorSignificantComponents has created. */
	virtual void ConfigureDynamicDecoratorComponent(USceneComponent* component) {}

	UFUNCTION(NetMulticast, Reliable)
	void NetMulticast_Dismantle();
	UFUNCTION()
	void OnRep_CustomizationData();
	/** Applies the materials of a skin, or the default materials if skinDesc is null. */
	UFUNCTION(BlueprintCallable)
	void ApplySkinData(TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skinDesc);
	UFUNCTION(BlueprintNativeEvent)
	void OnSkinCustomizationApplied(TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skinDesc);
	virtual void OnSkinCustomizationApplied_Implementation(TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skinDesc) {}
	/** Sends colors and patterns to the meshes. Does not change the stored customization. */
	UFUNCTION(BlueprintCallable)
	void ApplyMeshPrimitiveData(const FFactoryCustomizationData& customizationData);
	UFUNCTION(BlueprintCallable)
	void FlagReevaluateMaterialOnColored() { mReevaluateMaterialOnColored = true; }
	/** Called when the meshes show another customization. */
	virtual void Native_OnMaterialInstancesUpdated() { OnMaterialInstancesUpdated(); }
	UFUNCTION(BlueprintImplementableEvent)
	void OnMaterialInstancesUpdated();

	/** Describes the shape of one part of the building, for keeping off rain. If `mesh` is null, `bounds` define the shape. */
	FSimpleComponentInfo DescribeOccluder(
		const FBox& bounds, const FQuat& rotation, const FVector& scale, const UStaticMesh* mesh = nullptr) const;

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPBuildableSparseDataObject> mBuildableSparseDataCDO;

	/** True if the building keeps rain off what is below it. */
	UPROPERTY(EditDefaultsOnly)
	bool mAffectsOcclusion = false;
	UPROPERTY(EditDefaultsOnly)
	EQPRainOcclusionShape mOcclusionShape = EQPRainOcclusionShape::ROCS_Box;
	/** Defines whether the center, top or bottom of the rain occlusion shape stays in place when mScaleCustomOffset changes its height */
	UPROPERTY(EditDefaultsOnly)
	EQPRainOcclusionShapeScaling mCustomScaleType = EQPRainOcclusionShapeScaling::ROCSS_Center;
	UPROPERTY(EditDefaultsOnly)
	float mScaleCustomOffset = 1;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mCustomOcclusionShape;
	UPROPERTY(EditDefaultsOnly)
	bool mShouldModifyWorldGrid = true;
	UPROPERTY(EditDefaultsOnly)
	float mIsConsideredForBaseWeightValue = 1.f;
	/** True to remove the building from the buildable subsystem when it is dismantled, not when its actor is destroyed. */
	UPROPERTY(EditDefaultsOnly)
	bool mRemoveBuildableFromSubsystemOnDismantle = false;

	UPROPERTY(EditDefaultsOnly)
	bool mIsUseable = false;
	/** Window that opens when a player uses the building */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPInteractWidget> mInteractWidgetClass;
	/** True if the building is replicated immediately when a player opens or closes its window. */
	UPROPERTY(EditDefaultsOnly)
	bool mForceNetUpdateOnRegisterPlayer = false;
	/** True if players who open the window also get the values of the building's power circuits. */
	UPROPERTY(EditDefaultsOnly)
	bool mInteractionRegisterPlayerWithCircuit = true;
	/** True if the building stays awake (never becomes net dormant again) after a player has opened its window. */
	UPROPERTY(EditDefaultsOnly)
	bool mToggleDormancyOnInteraction = false;

	UPROPERTY(EditDefaultsOnly)
	bool mAllowColoring = true;
	UPROPERTY(EditDefaultsOnly)
	bool mAllowPatterning = true;
	/** Tells the Blueprint class to choose the building's materials again when the colors change. Native code does not read this value. */
	UPROPERTY(BlueprintReadOnly)
	bool mReevaluateMaterialOnColored = false;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPFactorySkinActorData> mFactorySkinClass;
	/** Group of buildings for which players choose a default swatch */
	UPROPERTY(EditDefaultsOnly, BlueprintReadWrite)
	TSubclassOf<UQPSwatchGroup> mSwatchGroup = UQPSwatchGroup_Standard::StaticClass();
	/** Despite its name, only used if the group has no default swatch */
	UPROPERTY(EditDefaultsOnly, BlueprintReadWrite)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> mDefaultSwatchCustomizationOverride;

	/** True to use the older build effect, which changes the building's materials. False to use AQPBuildEffectActor. */
	UPROPERTY(EditDefaultsOnly)
	bool bForceLegacyBuildEffect = false;
	/** True if the building never shares its build effect with others that are built in the same frame. */
	UPROPERTY(EditDefaultsOnly)
	bool bForceBuildEffectSolo = false;
	UPROPERTY(EditDefaultsOnly)
	bool mSkipBuildEffect = false;
	UPROPERTY(EditDefaultsOnly)
	bool mHideOnBuildEffectStart = false;
	/** Speed of the older build effect (see bForceLegacyBuildEffect) */
	UPROPERTY(EditDefaultsOnly)
	float mBuildEffectSpeed = 0;
	/** Actor that has built this building. Null if no build effect has to be played. */
	UPROPERTY(Replicated, BlueprintReadOnly)
	TObjectPtr<AActor> mBuildEffectInstignator;
	UPROPERTY()
	TObjectPtr<UQPMaterialEffect_Build> mActiveBuildEffect;
	UPROPERTY()
	TObjectPtr<AQPBuildEffectActor> mBuildEffectActor;

	UPROPERTY(EditDefaultsOnly)
	bool mManagedByLightweightBuildableSubsystem = false;
	/** True if the building was placed together with others. It stays hidden until their shared effect has ended. */
	UPROPERTY(Replicated)
	bool mIsMultiSpawnedBuildable = false;
	UPROPERTY(Replicated)
	bool mReplicatedBuiltInsideBlueprintDesigner = false;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPBuildableBlueprintDesigner> mBlueprintDesigner;

	UPROPERTY(EditDefaultsOnly)
	bool mCanContainLightweightInstances = false;
	/** Instanced meshes, shared by all buildings of the class */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UProxmeshDataObject> mInstanceDataCDO;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPDecorationTemplate> mDecoratorClass;
	/** True if the building's attachment points are marked while a player places something nearby. */
	UPROPERTY(EditDefaultsOnly)
	bool mShouldShowAttachmentPointVisuals = false;
	/** ID of the building's swatch. Only old saves need this member. */
	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	uint8 mColorSlot = 0;

	// Class defaults for Blueprint classes

	/** Negative if there is no limit */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float MaxRenderDistance = -1;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mContainsComponents = true;

private:
	friend class FQPBackgroundThread;
	/** The designer clears mBlueprintDesigner while it saves a blueprint, because a saved blueprint must not refer to the designer. */
	friend class AQPBuildableBlueprintDesigner;
	friend class AQPBuildableSubsystem;
	friend class AQPLightweightBuildableSubsystem;
	friend struct FQPBuildableOctreeSemantics;

	/** Marks all replicated properties in this range of the building's memory as changed. */
	void MarkMemberChanged(const void* member, int64 size) const;
	/** If the building is dormant, makes it replicate its changes once. */
	void WakeForChange() const;

	const AQPBuildable& GetClassDefaults() const { return *GetClass()->GetDefaultObject<AQPBuildable>(); }
	const TArray<FQPClearanceData>& GetClearance() const
	{
		return mHasOwnClearance ? mClearanceData : GetClassDefaults().mClearanceData;
	}
	/** Turns the building into a lightweight building. Returns false if it has to stay an ordinary actor. */
	bool HandleLightweightAddition();
	void AppearWithoutEffect();
	/** Stops the active effect and returns a new one, which the caller has to register. Null if its class cannot be loaded. */
	UQPMaterialEffect_Build* StartMaterialEffect(TSoftClassPtr<UQPMaterialEffect_Build> type, AActor* instigator);
	void JoinBuildEffectActor(AQPBuildEffectActor* effect);
	/** Shows the building again after the build effect, and replicates its current state. */
	void ShowAfterBuildEffect();
	void RegisterWithBackgroundThread();
	void UnregisterFromBackgroundThread();
	void GetDismantleRefundReturns(TArray<FInventoryStack>& out_returns) const;
	/** Returns the wires on the building, which are dismantled with it. */
	TArray<AQPBuildableWire*> GetWires() const;
	FBox MeasureBounds() const;
	bool CheckFactoryConnectionComponents(FString& out_message) const;
	void EnsureSwatch();
	/** Applies the stored customization to the meshes. */
	void ShowCustomization();

	/** Boxes that must be free to place the building. Usually, only the class defaults contain them. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FQPClearanceData> mClearanceData;
	/** Boxes that keep off rain, in the building's space. Only the class defaults contain them. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FBox> mOcclusionBoxInfo;

	UPROPERTY(SaveGame, Replicated)
	TSubclassOf<UQPRecipe> mBuiltWithRecipe;
	UPROPERTY(SaveGame, Replicated)
	TSubclassOf<AQPBuildable> mOriginalBuildableVariant;
	UPROPERTY(Transient, Replicated)
	FNetConstructionID mNetConstructionID;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPBlueprintProxy> mBlueprintProxy;
	/** ID of the effect that all buildings of a blueprint share, or -1 */
	UPROPERTY(Replicated)
	int32 mBlueprintBuildEffectID = INDEX_NONE;
	UPROPERTY()
	TObjectPtr<AActor> mParentBuildableActor;
	UPROPERTY()
	TArray<TObjectPtr<AQPCharacterPlayer>> mInteractingPlayers;
	UPROPERTY()
	TArray<FQPAttachmentPoint> mAttachmentPoints;

	TArray<TWeakObjectPtr<AQPPlayerController>> mActiveSignificantControllers;
	UPROPERTY(Transient)
	TArray<TObjectPtr<USceneComponent>> mGeneratedSignificantComponents;
	UPROPERTY(Transient)
	TArray<TObjectPtr<UMeshComponent>> mCachedMainMeshes;
	UPROPERTY(Transient)
	TArray<TObjectPtr<UStaticMeshComponent>> mProxyBuildEffectComponents;

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CustomizationData)
	FFactoryCustomizationData mCustomizationData;
	/** Skin whose materials the meshes currently use */
	UPROPERTY(Transient)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> mWornSkin;

	TArray<FInstanceHandle*> mInstanceHandles;
	/** Lights and meshes that are shown for this building. The background thread owns the handles. */
	TArray<FPoolHandle*> mPoolHandles;
	FBox mCachedBounds;
	// Indices in the lists of the buildable subsystem
	int32 mIndexInAll = INDEX_NONE;
	int32 mIndexInTicked = INDEX_NONE;
	int32 mIndexInOccluders = INDEX_NONE;
	FOctreeElementId2 mIdInOctree;
	int32 mRuntimeDataIndex = INDEX_NONE;
	uint8 mCachedNumPowerConnections = 0;
	uint8 mCachedNumFactoryOutputs = 0;
	bool mIsPlayingBuildEffect = false;
	bool mIsPlayingBlueprintBuildEffect = false;
	/** True if AQPLightweightBuildableSubsystem manages the building instead of AQPBuildableSubsystem. */
	bool mIsHandedOver = false;
	bool mIsLookedAtForDismantle = false;
	bool mIsLightweightTemporary = false;
	bool mIsStaleLightweightTemporary = false;
	bool mBlockCleanupOfTemporary = false;
	/** True if the lightweight building has to take over new colors from this temporary actor. */
	bool mTemporaryHasModifiedCustomizationData = false;
	bool mIsRegisteredWithBackgroundThread = false;
	bool mInstancesSetUp = false;
	bool mIsDismantled = false;
	bool mHasBeenRemovedFromSubsystem = false;
	bool mHasOwnClearance = false;
	bool mMarkedForDismantle = false;
	bool mIsPendingDismantleRemoval = false;
	/** True while a call of TellOfChanges is scheduled */
	mutable TAtomic<bool> mWillTell = false;
};
