#pragma once

#include "Buildables/QPAttachmentPoint.h"
#include "Buildables/QPClearanceInterface.h"
#include "Buildables/QPDismantleInterface.h"
#include "Buildables/QPFactoryClipboardInterface.h"
#include "Buildables/QPNetConstructionID.h"
#include "Character/QPUseableInterface.h"
#include "Customization/QPColorInterface.h"
#include "Customization/QPSwatchGroup.h"
#include "Environment/QPRainOcclusion.h"
#include "FactoryTick/QPFactoryTickFunction.h"
#include "GameFramework/Actor.h"
#include "Math/GenericOctree.h"
#include "ProxmeshInterface.h"
#include "Saving/QPSaveInterface.h"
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
 * Anything that players build and that stays where it is.
 *
 * Enters the world's buildable subsystem when it begins play, and leaves it when it is taken down. Its meshes are instances shared with
 * all buildings of its class. Its own work is done in `Factory_Tick`, on a factory worker.
 *
 * Simple buildings are actors only while somebody builds or handles them; else they are records of AQPLightweightBuildableSubsystem.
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

	// Life (QPBuildable.cpp).

	void PostInitProperties() override;
	void OnConstruction(const FTransform& transform) override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool IsNetRelevantFor(const AActor* realViewer, const AActor* viewTarget, const FVector& srcLocation) const override;

	void Serialize(FArchive& archive) override;
	bool ShouldSave_Implementation() const override { return !mIsDismantled && !mIsLightweightTemporary; }
	bool NeedTransform_Implementation() override { return true; }
	void PostSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** What the build gun fills in before the building begins to play. */
	void SetBuiltWithRecipe(TSubclassOf<UQPRecipe> recipe) { mBuiltWithRecipe = recipe; }
	TSubclassOf<UQPRecipe> GetBuiltWithRecipe() const { return mBuiltWithRecipe; }
	/** The first product of the recipe; null without one. */
	TSubclassOf<UQPItemDescriptor> GetBuiltWithDescriptor() const;
	/**
	 * Server, before it begins to play: takes the place of another, and with it all that belongs to the place, not to the building
	 * that stood there: colours, drafting room, blueprint. Subclasses add what players have set. Whoever replaces a building calls
	 * this, and then takes the old one down; what is in the old one comes by `Upgrade`.
	 */
	virtual void TakePlaceOf(const AQPBuildable& old, TSubclassOf<UQPRecipe> recipe);
	void SetNetConstructionID(const FNetConstructionID& id) { mNetConstructionID = id; }
	const FNetConstructionID& GetNetConstructionID() const { return mNetConstructionID; }
	/** The class that this one is a variant of. */
	void SetOriginalBuildableVariant(TSubclassOf<AQPBuildable> variant) { mOriginalBuildableVariant = variant; }
	/** What a recipe builds, if it builds anything. */
	static TSubclassOf<AQPBuildable> GetBuildableClassFromRecipe(TSubclassOf<UQPRecipe> recipe);

	/** For all buildings of the class. Nothing happens without one. */
	UFUNCTION(BlueprintCallable)
	static void SetBuildableDisplayName(TSubclassOf<AQPBuildable> inClass, FText displayName);

	/** The one that this is a part of: it has to go first. */
	UFUNCTION(BlueprintCallable)
	void SetParentBuildableActor(AActor* parent) { mParentBuildableActor = parent; }
	UFUNCTION(BlueprintPure)
	AActor* GetParentBuildableActor() const { return mParentBuildableActor; }

	/** The building's box as it was when it began to play. */
	const FBox& GetCachedBounds() const { return mCachedBounds; }
	/** The box of its instanced meshes if it stood there. Also of class defaults. */
	FBox GetInstanceBounds(const FTransform& at) const;
	bool ShouldModifyWorldGrid() const { return mShouldModifyWorldGrid; }
	const UQPBuildableSparseDataObject* GetBuildableSparseData() const { return mBuildableSparseDataCDO; }
	/** Whether content made no mistake with the class. Else the message names it. */
	virtual bool VerifyDefaults(FString& out_message) const;
	/** Whether it makes the place around it a base. */
	UFUNCTION(BlueprintNativeEvent)
	bool ShouldBeConsideredForBase();
	virtual bool ShouldBeConsideredForBase_Implementation() { return true; }
	/** How much it adds to one: five ordinary buildings are enough. */
	UFUNCTION(BlueprintNativeEvent)
	float GetConsideredForBaseWeight();
	virtual float GetConsideredForBaseWeight_Implementation() { return mIsConsideredForBaseWeightValue; }

	// The factory.

	/**
	 * One step of the factory. Runs on a worker beside other buildings' steps: it may change this building only, take items through
	 * its inputs, read others where that is marked as safe, and post tasks for whatever belongs to the game thread.
	 */
	virtual void Factory_Tick(float dt);
	/** The same for this building alone, from the game thread. */
	void TickFactory(float dt, ELevelTick tickType);
	UFUNCTION(BlueprintImplementableEvent)
	void Factory_ReceiveTick(float dt);
	/** Its actor and components, in frames: machines do their work in Factory_Tick and need none of that. */
	void EnablePrimaryTickFunctions(bool enable);

	/**
	 * What a neighbour gets from an output that asks the building instead of an inventory. One item at a time;
	 * `out_OffsetBeyond` is how far it has already gone on. Runs on the neighbour's factory worker.
	 */
	UFUNCTION(BlueprintNativeEvent)
	bool Factory_GrabOutput(UQPFactoryConnectionComponent* connection, FInventoryItem& out_item, float& out_OffsetBeyond,
		TSubclassOf<UQPItemDescriptor> type);
	virtual bool Factory_GrabOutput_Implementation(UQPFactoryConnectionComponent* connection, FInventoryItem& out_item,
		float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type)
	{
		return false;
	}
	/** Appends what it could get. */
	UFUNCTION(BlueprintNativeEvent)
	bool Factory_PeekOutput(const UQPFactoryConnectionComponent* connection, TArray<FInventoryItem>& out_items,
		TSubclassOf<UQPItemDescriptor> type) const;
	virtual bool Factory_PeekOutput_Implementation(const UQPFactoryConnectionComponent* connection,
		TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type) const
	{
		return false;
	}
	/** How many items it would take in that time. */
	virtual uint8 MaxNumGrab(float delta) const { return 0; }
	/** The same for whoever asks while this building may be in its own step: a guess from what does not change there. */
	virtual uint8 EstimatedMaxNumGrab_Threadsafe(float delta) const { return 0; }
	/** Raised by those that have a status to show, on the game thread. */
	FOnProductionStatusChanged mOnProductionStatusChanged;

	/** One of its factory connections was joined or parted. Game thread. */
	virtual void OnFactoryConnectionChanged(UQPFactoryConnectionComponent* connection);
	uint8 GetNumFactoryConnections() const;
	/** How many ways items can leave by. */
	uint8 GetNumFactoryOuputConnections() const;
	uint8 GetNumPowerConnections() const;
	/** As many as there were when it began to play. */
	uint8 GetNumPowerConnectionsCached() const { return mCachedNumPowerConnections; }
	uint8 GetNumFactoryOutputsCached() const { return mCachedNumFactoryOutputs; }

	// Using it (QPBuildableUse.cpp).

	bool IsUseable_Implementation() const override { return mIsUseable; }
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void OnUseStop_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
	void RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;
	void UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;
	/** Server: those who have its window open. */
	const TArray<TObjectPtr<AQPCharacterPlayer>>& GetInteractingPlayers() const { return mInteractingPlayers; }
	bool GetToggleDormancyOnInteraction() const { return mToggleDormancyOnInteraction; }
	UFUNCTION(BlueprintCallable)
	TSubclassOf<UQPInteractWidget> GetInteractWidgetClass() const { return mInteractWidgetClass; }
	/** A player holds the end of a wire near one of its connections. */
	virtual void StartIsLookedAtForConnection(
		AQPCharacterPlayer* byCharacter, UQPCircuitConnectionComponent* overlappingConnection);
	virtual void StopIsLookedAtForConnection(AQPCharacterPlayer* byCharacter);
	/** Whether the build gun may copy it: players who know only another variant of the building may still do so. */
	UFUNCTION(BlueprintNativeEvent)
	bool CanBeSampled() const;
	virtual bool CanBeSampled_Implementation() const;

	// Taking it down (QPBuildableDismantle.cpp).

	bool CanDismantle_Implementation() const override;
	void GetDismantleRefund_Implementation(TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const override;
	FVector GetRefundSpawnLocationAndArea_Implementation(const FVector& aimHitLocation, float& out_radius) const override;
	void GetDismantleDependencies_Implementation(TArray<AActor*>& out_dismantleDependencies) const override;
	FText GetDismantleDisplayName_Implementation(AQPCharacterPlayer* byCharacter) const override { return mDisplayName; }
	void Dismantle_Implementation() override;
	bool GetIsDismantled() const override { return mIsDismantled; }
	/** The build gun points at it, about to take it down. */
	void StartIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter) override;
	void StopIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter) override;
	/** Server: its turn comes in this very frame, so nobody may join it to something else. */
	bool IsAboutToBeDismantled() const { return mMarkedForDismantle; }
	void SetMarkedForDismantle() { mMarkedForDismantle = true; }
	/** Client: asked for, and not answered yet. */
	bool GetIsPendingDismantleRemoval() const { return mIsPendingDismantleRemoval; }
	void SetIsPendingDismantleRemoval(bool isPending) { mIsPendingDismantleRemoval = isPending; }
	/** Server: ends the actor once everybody has heard of it. */
	void TurnOffAndDestroy();
	/** Whatever else content gives back. */
	UFUNCTION(BlueprintImplementableEvent)
	void GetDismantleBlueprintReturns(TArray<FInventoryStack>& out_returns) const;

	/** How often a long building costs its price: once for each interval, rounded, and at least once. */
	static int32 GetCostMultiplierForLength(float length, float costInterval);
	/** For statistics: what was paid for it, and what lies in it. Both append. */
	void Stat_Cost(TArray<FItemAmount>& out_amounts) const;
	void Stat_StockInventory(TArray<FItemAmount>& out_amounts) const;

	// Its look (QPBuildableCustomization.cpp).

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
	/** The swatch of a new building in that world. Previews ask the class's defaults, which stand in none. */
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> GetDefaultSwatchCustomizationOverride(
		const UObject* worldContext) const;
	/** How bright its lamps and screens are: 0 without power. */
	virtual float GetEmissivePower() const { return 1; }
	/** Hands that to its meshes. Game thread. */
	UFUNCTION()
	void ApplyHasPowerCustomData();
	/** Those called "MainMesh". The first that there are stay the answer. */
	UFUNCTION(BlueprintCallable)
	const TArray<TObjectPtr<UMeshComponent>>& GetMainMeshes();

	// How it is put up and taken away before everybody's eyes (QPBuildableEffects.cpp).

	/** Says who builds it. The effect starts when it begins to play. */
	UFUNCTION(BlueprintCallable)
	virtual void PlayBuildEffects(AActor* instigator);
	UFUNCTION(BlueprintCallable)
	virtual void PlayBuildEffectActor(AActor* instigator);
	/** Joins the effect that all buildings of a blueprint share. */
	virtual bool HandleBlueprintSpawnedBuildEffect(AQPBuildEffectActor* buildEffectActor);
	/** Plays on for a moment, then the actor ends. */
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
	/** Meshes that stand in for its own while an effect changes their materials. */
	UFUNCTION(BlueprintCallable)
	TArray<UStaticMeshComponent*> CreateBuildEffectProxyComponents();
	UFUNCTION(BlueprintCallable)
	void DestroyBuildEffectProxyComponents();
	/** With everything that is drawn for it. Only after it has begun to play. */
	UFUNCTION(BlueprintCallable)
	void SetBuildableHiddenInGame(bool hidden);
	UFUNCTION(BlueprintNativeEvent)
	void PlayConstructSound();
	virtual void PlayConstructSound_Implementation();
	UFUNCTION(BlueprintNativeEvent)
	void PlayDismantleSound();
	virtual void PlayDismantleSound_Implementation();
	/** The mesh at which effects of a boosted production are placed. */
	UFUNCTION(BlueprintNativeEvent)
	void GetAlienOverClockingSourceMesh(UStaticMesh*& out_mesh, FTransform& out_transform);
	virtual void GetAlienOverClockingSourceMesh_Implementation(UStaticMesh*& out_mesh, FTransform& out_transform)
	{
		out_mesh = nullptr;
		out_transform = FTransform::Identity;
	}

	// Without an actor (QPBuildableLightweight.cpp).

	/** Whether buildings of its class end as records. */
	virtual bool ManagedByLightweightBuildableSubsystem() const;
	/** Whether this one does: never in a blueprint designer, and only the server decides. */
	bool ShouldConvertToLightweight() const;
	/** It stands for a record for a while, and shows that record's meshes. Before `BeginPlay`. */
	void SetIsLightweightTemporary(const TArray<FInstanceHandle*>& handles, int32 runtimeDataIndex);
	bool GetIsLightweightTemporary() const { return mIsLightweightTemporary; }
	/** The record is gone. */
	void SetIsStaleLightweightTemporary() { mIsStaleLightweightTemporary = true; }
	/** Somebody still needs the actor. */
	bool GetBlockCleanupOfTemporary() const { return mBlockCleanupOfTemporary; }
	void SetBlockCleanupOfTemporary(bool block) { mBlockCleanupOfTemporary = block; }
	/** Its record's, or -1. */
	int32 GetRuntimeDataIndex() const { return mRuntimeDataIndex; }
	/** Server: somebody paints the temporary, and means the building. */
	void SetTemporaryHasModifiedCustomizationData() { mTemporaryHasModifiedCustomizationData = true; }
	UProxmeshDataObject* GetLightweightInstanceData() const { return mInstanceDataCDO; }

	// What it keeps dry (QPBuildableOcclusion.cpp).

	bool DoesAffectOcclusionSystem() const { return mAffectsOcclusion; }
	EQPRainOcclusionShape GetOcclusionShape() const { return mOcclusionShape; }
	float GetOcclusionShapeCustomScaleOffset() const { return mScaleCustomOffset; }
	EQPRainOcclusionShapeScaling GetOcclusionShapeCustomScalingMode() const { return mCustomScaleType; }
	UStaticMesh* GetCustomOcclusionShape() const { return mCustomOcclusionShape; }
	const TArray<FBox>& GetOcclusionBoxes() const { return GetClassDefaults().mOcclusionBoxInfo; }
	/** Also on workers, while the game thread waits. */
	virtual FSimpleBuildingInfo GetRainOcclusionShape() const;
	/** The same for a building of its class that stands there without an actor: ask the class's defaults. */
	FSimpleBuildingInfo GetRainOcclusionShapeAt(const FTransform& place) const;

	// Its meshes and the room it takes (QPBuildableInstances.cpp).

	/** Once, unless they are removed meanwhile. */
	void CallSetupInstances(bool initialHidden);
	UFUNCTION(BlueprintNativeEvent)
	void SetupInstances(bool initialHidden);
	virtual void SetupInstances_Implementation(bool initialHidden) { SetupInstances_Native(initialHidden); }
	UFUNCTION(BlueprintNativeEvent)
	void RemoveInstances();
	virtual void RemoveInstances_Implementation() { RemoveInstances_Native(); }
	void ToggleInstanceVisibility(bool visible);

	bool DoesContainLightweightInstances_Implementation() override { return DoesContainLightweightInstances_Native(); }
	/** Its own meshes, or legs. */
	virtual bool DoesContainLightweightInstances_Native() const;
	TArray<FInstanceData> GetActorLightweightInstanceData_Implementation() override;
	FTransform GetLightweightInstanceActorTransform_Implementation() override { return GetActorTransform(); }
	void PostLazySpawnInstances_Implementation() override { OnRep_CustomizationData(); }
	FInstanceHandleArray GetLightweightInstanceHandles() override { return {mInstanceHandles}; }
	/** Its own meshes are stretched by that: long beams, thick posts. */
	virtual FVector GetInstanceScale() const { return FVector::OneVector; }

	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override { out_data.Append(GetClearance()); }
	/** For buildings that differ from others of their class. */
	void AddClearanceData(const FQPClearanceData& data);
	void AddClearanceData(const TArray<FQPClearanceData>& data);
	void ResetClearanceData();
	/** Around all of it, as the building sees it. Invalid when it keeps nothing clear. */
	UFUNCTION(BlueprintPure)
	FBox GetCombinedClearanceBox() const;

	// Where others snap onto it (QPBuildableAttachmentPoints.cpp).

	/** Appends. The points live as long as the building. */
	virtual void GetAttachmentPoints(TArray<const FQPAttachmentPoint*>& out_points) const;
	/** For the building itself or, from its class defaults, for its preview. */
	void CreateAttachmentPointsFromComponents(TArray<FQPAttachmentPoint>& out_points, AActor* owner) const;
	UFUNCTION(BlueprintPure)
	bool ShouldShowAttachmentPointVisuals() const { return mShouldShowAttachmentPointVisuals; }

	// What previews and blueprints ask.

	/** Whether the line along which a preview finds others to line up with ends here. Belts, pipes and tracks let it pass. */
	virtual bool ShouldBlockGuidelinePathForHologram(const AQPHologram* hologram) const { return true; }
	/** Whether previews line up with its middle, too. */
	virtual bool ShouldShowCenterGuidelinesForHologram(const AQPHologram* hologram) const { return false; }
	virtual void PreSerializedToBlueprint() {}
	virtual void PostSerializedToBlueprint() {}
	/** It came out of a blueprint. In the blueprint's own world no `BeginPlay` follows. */
	virtual void PostSerializedFromBlueprint(bool isBlueprintWorld = false);
	/** Server, before it begins to play. */
	void SetInsideBlueprintDesigner(AQPBuildableBlueprintDesigner* designer);
	AQPBuildableBlueprintDesigner* GetBlueprintDesigner() const { return mBlueprintDesigner; }
	/** The blueprint that it was placed with. */
	AQPBlueprintProxy* GetBlueprintProxy() const { return mBlueprintProxy; }
	void SetBlueprintProxy(AQPBlueprintProxy* proxy) { mBlueprintProxy = proxy; }
	int32 GetBlueprintBuildEffectID() const { return mBlueprintBuildEffectID; }
	void SetBlueprintBuildEffectID(int32 id) { mBlueprintBuildEffectID = id; }

	/** Components of this class are shown around the building: see FQPBackgroundThread. */
	TSubclassOf<AQPDecorationTemplate> GetDecorationTemplate() const { return mDecoratorClass; }
	/** What the building shows by means of the pool. */
	const TArray<FPoolHandle*>& GetPoolHandles() const { return mPoolHandles; }
	/** Whether that is to be seen from the beginning. */
	virtual bool GetPoolHandleInitialState() const { return true; }

	// What is only there while a player is near (QPBuildableDecorations.cpp).

	/** For a player who has come near. Answers whether they are there. */
	bool CreateDecoratorSignificantComponents(AQPPlayerController* controller);
	/** For one who goes. The last one takes them along. */
	void TryRemoveDecoratorSignificantComponents(AQPPlayerController* controller);
	virtual void RemoveDecoratorSignificantComponents();

	/** The preview that places it. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPHologram> mHologramClass;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mDisplayName;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mDescription;

	/** Never registered: a subclass that works in the factory pass sets its `bCanEverTick`. */
	UPROPERTY(EditDefaultsOnly)
	FFactoryTickFunction mFactoryTickFunction;

protected:
	/**
	 * Tells all players that replicated members have changed, whether the building sleeps or not: `MarkChanged(mNumStrokes);`. After
	 * the change, on any thread.
	 *
	 * What only its window shows is not worth waking it: machines have `MarkShownValueDirty` for that.
	 */
	template <typename... MemberTypes>
	void MarkChanged(MemberTypes&... members) const
	{
		(MarkMemberChanged(&members, sizeof(members)), ...);
		WakeForChange();
	}
	/** TellOfChanges runs on the game thread a moment later: once, however often this is called until then. Any thread. */
	void TellSoon() const;
	/** Game thread. Subclasses add whom else they tell, by what is different from the last time. */
	virtual void TellOfChanges() { WakeForChange(); }

	/** The circuits of its power connections. */
	void RegisterInteractingPlayerWithCircuit(AQPCharacterPlayer* player);
	/** On this machine. */
	void CloseAllInteractUIsWithBuildable() const;
	void UnregisterInteractingPlayerWithCircuit(AQPCharacterPlayer* player);

	/** How often the ingredients come back. */
	virtual int32 GetDismantleRefundReturnsMultiplier() const { return 1; }
	/** Fluids are lost. */
	virtual void GetDismantleInventoryReturns(TArray<FInventoryStack>& out_returns) const;
	virtual void SetupInstances_Native(bool initialHidden);
	/** They belong to the building until its instances are removed. */
	void SpawnInstances(const TArray<FInstanceData>& instances, bool initialHidden);
	virtual void RemoveInstances_Native();

	// The build effect's course, for subclasses to join.

	/** `BeginPlay` starts one of the two. */
	virtual void ExecutePlayBuildEffects();
	UFUNCTION()
	virtual void ExecutePlayBuildActorEffects();
	virtual void OnBuildEffectFinished();
	UFUNCTION()
	virtual void OnBuildEffectActorFinished();
	virtual void OnDismantleEffectFinished();
	UFUNCTION(BlueprintImplementableEvent)
	void K2_OnBuildEffectFinished();
	/** Shows at this machine that it is about to be taken down. */
	virtual void TogglePendingDismantleMaterial(bool enabled);

	/** One of those that are only there while a player is near has been made. */
	virtual void ConfigureDynamicDecoratorComponent(USceneComponent* component) {}

	UFUNCTION(NetMulticast, Reliable)
	void NetMulticast_Dismantle();
	UFUNCTION()
	void OnRep_CustomizationData();
	/** Gives the meshes the materials of a skin, or those of the class. */
	UFUNCTION(BlueprintCallable)
	void ApplySkinData(TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skinDesc);
	UFUNCTION(BlueprintNativeEvent)
	void OnSkinCustomizationApplied(TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skinDesc);
	virtual void OnSkinCustomizationApplied_Implementation(TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skinDesc) {}
	/** Hands colours and patterns to its meshes, and nothing else. */
	UFUNCTION(BlueprintCallable)
	void ApplyMeshPrimitiveData(const FFactoryCustomizationData& customizationData);
	UFUNCTION(BlueprintCallable)
	void FlagReevaluateMaterialOnColored() { mReevaluateMaterialOnColored = true; }
	/** Its meshes show another customization. */
	virtual void Native_OnMaterialInstancesUpdated() { OnMaterialInstancesUpdated(); }
	UFUNCTION(BlueprintImplementableEvent)
	void OnMaterialInstancesUpdated();

	/** The rotation and scale are those of the piece. Without a mesh, the bounds say how large it is. */
	FSimpleComponentInfo DescribeOccluder(
		const FBox& bounds, const FQuat& rotation, const FVector& scale, const UStaticMesh* mesh = nullptr) const;

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPBuildableSparseDataObject> mBuildableSparseDataCDO;

	/** Keeps rain off what is below. */
	UPROPERTY(EditDefaultsOnly)
	bool mAffectsOcclusion = false;
	UPROPERTY(EditDefaultsOnly)
	EQPRainOcclusionShape mOcclusionShape = EQPRainOcclusionShape::ROCS_Box;
	/** What stays in place when the scale is not 1. */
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
	/** It counts as gone as soon as it is taken down, not when its actor ends. */
	UPROPERTY(EditDefaultsOnly)
	bool mRemoveBuildableFromSubsystemOnDismantle = false;

	UPROPERTY(EditDefaultsOnly)
	bool mIsUseable = false;
	/** The window that opens when somebody uses it. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPInteractWidget> mInteractWidgetClass;
	/** Sends the present state to a player who opens the window. */
	UPROPERTY(EditDefaultsOnly)
	bool mForceNetUpdateOnRegisterPlayer = false;
	/** Who has it open sees all values of its power lines, too, if it has any. */
	UPROPERTY(EditDefaultsOnly)
	bool mInteractionRegisterPlayerWithCircuit = true;
	/** Awake from the first time that somebody opens the window. */
	UPROPERTY(EditDefaultsOnly)
	bool mToggleDormancyOnInteraction = false;

	UPROPERTY(EditDefaultsOnly)
	bool mAllowColoring = true;
	UPROPERTY(EditDefaultsOnly)
	bool mAllowPatterning = true;
	/** Content is to choose its material anew when its colours change. */
	UPROPERTY(BlueprintReadOnly)
	bool mReevaluateMaterialOnColored = false;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPFactorySkinActorData> mFactorySkinClass;
	/** New buildings take the swatch that the players chose for this group. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadWrite)
	TSubclassOf<UQPSwatchGroup> mSwatchGroup = UQPSwatchGroup_Standard::StaticClass();
	/** For a group without one. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadWrite)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> mDefaultSwatchCustomizationOverride;

	/** The older build effect, which changes its materials, in place of the one that flies in what it costs. */
	UPROPERTY(EditDefaultsOnly)
	bool bForceLegacyBuildEffect = false;
	/** It shares its build effect with nobody. */
	UPROPERTY(EditDefaultsOnly)
	bool bForceBuildEffectSolo = false;
	UPROPERTY(EditDefaultsOnly)
	bool mSkipBuildEffect = false;
	UPROPERTY(EditDefaultsOnly)
	bool mHideOnBuildEffectStart = false;
	/** Of the older one. */
	UPROPERTY(EditDefaultsOnly)
	float mBuildEffectSpeed = 0;
	/** Who built it, while an effect is due. */
	UPROPERTY(Replicated, BlueprintReadOnly)
	TObjectPtr<AActor> mBuildEffectInstignator;
	UPROPERTY()
	TObjectPtr<UQPMaterialEffect_Build> mActiveBuildEffect;
	UPROPERTY()
	TObjectPtr<AQPBuildEffectActor> mBuildEffectActor;

	/** Buildings of this class are records while nobody handles them. */
	UPROPERTY(EditDefaultsOnly)
	bool mManagedByLightweightBuildableSubsystem = false;
	/** Placed together with others, and hidden until their common effect shows them. */
	UPROPERTY(Replicated)
	bool mIsMultiSpawnedBuildable = false;
	UPROPERTY(Replicated)
	bool mReplicatedBuiltInsideBlueprintDesigner = false;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPBuildableBlueprintDesigner> mBlueprintDesigner;

	UPROPERTY(EditDefaultsOnly)
	bool mCanContainLightweightInstances = false;
	/** The meshes, the same for all buildings of the class. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UProxmeshDataObject> mInstanceDataCDO;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPDecorationTemplate> mDecoratorClass;
	/** Players see the attachment points of its preview. */
	UPROPERTY(EditDefaultsOnly)
	bool mShouldShowAttachmentPointVisuals = false;
	/** The swatch's number, as saves of old have it. */
	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	uint8 mColorSlot = 0;

	// For content to set and to read.

	/** Below 0 for none. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float MaxRenderDistance = -1;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mContainsComponents = true;

private:
	friend class FQPBackgroundThread;
	/** Its drawings are stored without the room that they stand in. */
	friend class AQPBuildableBlueprintDesigner;
	friend class AQPBuildableSubsystem;
	friend class AQPLightweightBuildableSubsystem;
	friend struct FQPBuildableOctreeSemantics;

	/** Marks all that is replicated in that part of the building. */
	void MarkMemberChanged(const void* member, int64 size) const;
	/** A sleeping building is compared as a whole, once. */
	void WakeForChange() const;

	const AQPBuildable& GetClassDefaults() const { return *GetClass()->GetDefaultObject<AQPBuildable>(); }
	const TArray<FQPClearanceData>& GetClearance() const
	{
		return mHasOwnClearance ? mClearanceData : GetClassDefaults().mClearanceData;
	}
	/** Becomes a record, or goes on standing for one. False: it has to be an ordinary building. */
	bool HandleLightweightAddition();
	void AppearWithoutEffect();
	/** Null when the class cannot be loaded. The caller registers it. */
	UQPMaterialEffect_Build* StartMaterialEffect(TSoftClassPtr<UQPMaterialEffect_Build> type, AActor* instigator);
	void JoinBuildEffectActor(AQPBuildEffectActor* effect);
	/** Shows what it hid for the effect, and wakes it so that clients see its last state. */
	void ShowAfterBuildEffect();
	void RegisterWithBackgroundThread();
	/** Takes away what the pool shows for the building. */
	void UnregisterFromBackgroundThread();
	void GetDismantleRefundReturns(TArray<FInventoryStack>& out_returns) const;
	/** The wires on it, which go when it goes. */
	TArray<AQPBuildableWire*> GetWires() const;
	FBox MeasureBounds() const;
	bool CheckFactoryConnectionComponents(FString& out_message) const;
	void EnsureSwatch();
	/** Brings its meshes up to date with what is kept. */
	void ShowCustomization();

	/** Empty on a building that is like others of its class. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FQPClearanceData> mClearanceData;
	/** As the building sees them. Only the class has them. */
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
	/** Of the effect that all buildings of a blueprint share; -1 without one. */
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
	/** What the meshes have on this machine. */
	UPROPERTY(Transient)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> mWornSkin;

	TArray<FInstanceHandle*> mInstanceHandles;
	/** They end with the background thread, which empties this list. */
	TArray<FPoolHandle*> mPoolHandles;
	FBox mCachedBounds;
	// Its places in the lists of the buildable subsystem.
	int32 mIndexInAll = INDEX_NONE;
	int32 mIndexInTicked = INDEX_NONE;
	int32 mIndexInOccluders = INDEX_NONE;
	FOctreeElementId2 mIdInOctree;
	int32 mRuntimeDataIndex = INDEX_NONE;
	uint8 mCachedNumPowerConnections = 0;
	uint8 mCachedNumFactoryOutputs = 0;
	bool mIsPlayingBuildEffect = false;
	bool mIsPlayingBlueprintBuildEffect = false;
	/** It became a record or stands for one, so none of the lists of ordinary buildings has it. */
	bool mIsHandedOver = false;
	bool mIsLookedAtForDismantle = false;
	bool mIsLightweightTemporary = false;
	bool mIsStaleLightweightTemporary = false;
	bool mBlockCleanupOfTemporary = false;
	/** Its record has to take over the new colours. */
	bool mTemporaryHasModifiedCustomizationData = false;
	bool mIsRegisteredWithBackgroundThread = false;
	bool mInstancesSetUp = false;
	bool mIsDismantled = false;
	bool mHasBeenRemovedFromSubsystem = false;
	bool mHasOwnClearance = false;
	bool mMarkedForDismantle = false;
	bool mIsPendingDismantleRemoval = false;
	/** TellOfChanges is on its way. */
	mutable TAtomic<bool> mWillTell = false;
};
