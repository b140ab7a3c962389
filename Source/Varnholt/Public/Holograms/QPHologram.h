#pragma once

#include "Buildables/QPNetConstructionID.h"
#include "Common/QPClearanceInterface.h"
#include "Common/QPConstructDisqualifier.h"
#include "Engine/TimerHandle.h"
#include "GameFramework/Actor.h"
#include "Holograms/QPConstructionMessageInterface.h"
#include "Holograms/QPHologramBuildModeDescriptor.h"
#include "QPHologram.generated.h"

class AQPBuildable;
class AQPBuildableBlueprintDesigner;
class AQPBuildGun;
class UAkComponent;
class UBoxComponent;
class UMaterialInterface;
class UMeshComponent;
class UQPBuildGunStateBuild;
class UQPInventoryComponent;
class UQPItemDescriptor;
class UQPOutlineComponent;
class UQPRecipe;
class UStaticMeshComponent;
enum class EOutlineColor : uint8;
struct FItemAmount;

/** Determines which previews share their build mode */
UENUM(BlueprintType)
enum class EHologramBuildModeCategory : uint8
{
	/** Previews of the same C++ building class share their build mode. */
	HBMC_ActorClass,
	HBMC_Architecture,
	HBMC_Pipe
};

/** Colors in which a preview shows whether it can be built */
UENUM(BlueprintType)
enum class EHologramMaterialState : uint8
{
	HMS_OK,
	HMS_WARNING,
	HMS_ERROR
};

UENUM(BlueprintType)
enum class ENudgeFailReason : uint8
{
	NFR_Success,
	NFR_InvalidHologram,
	NFR_Disallowed,
	NFR_IllegalMove,
	NFR_ExceedMaxDistance
};

/** Result of a clearance check between two objects. The larger the value, the worse the overlap. */
UENUM()
enum class EClearanceOverlapResult : uint8
{
	COR_None,
	COR_Soft,
	COR_Block
};

/**
 * Preview of something that a player is about to build.
 *
 * The same building can have three previews:
 * - The builder's own preview follows the aim.
 * - The server's preview is replicated to all other players. The construction message sets its state, and the building is created from it.
 * - The pending preview stays on the builder's computer until the building arrives.
 *
 * Each frame, the build gun calls ResetConstructDisqualifiers, then the placement functions in the order of their declaration, then
 * ValidatePlacementAndCost. Other code that uses a preview has to make the same calls.
 *
 * Previews may form a tree. Each child has a unique name within its parent. Disabled children are left out of price, checks and
 * construction.
 */
UCLASS()
class VARNHOLT_API AQPHologram : public AActor, public IQPConstructionMessageInterface
{
	GENERATED_BODY()
public:
	AQPHologram();

	/** Tag of the mesh components whose color shows whether the preview can be built. */
	static const FName HOLOGRAM_MESH_TAG;

	// Spawning and ownership (QPHologram.cpp)

	/** Returns null and logs a warning if the recipe's products have no preview. */
	UFUNCTION(BlueprintCallable)
	static AQPHologram* SpawnHologramFromRecipe(
		TSubclassOf<UQPRecipe> inRecipe, AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator)
	{
		return SpawnPreview(inRecipe, hologramOwner, spawnLocation, hologramInstigator, nullptr);
	}
	UFUNCTION(BlueprintCallable)
	static AQPHologram* SpawnChildHologramFromRecipe(AQPHologram* parent, FName hologramName, TSubclassOf<UQPRecipe> recipe,
		AActor* hologramOwner, const FVector& spawnLocation);

	void BeginPlay() override;
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	/** Replicates to all players except the builder, who has a local preview. */
	bool IsNetRelevantFor(const AActor* realViewer, const AActor* viewTarget, const FVector& srcLocation) const override;
	void SetActorHiddenInGame(bool hidden) override;

	/** Called before BeginPlay. */
	virtual void SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator) {}
	/** The name has to be unique among the children. */
	void AddChild(AQPHologram* child, FName hologramName);

	AQPHologram* GetParentHologram() const { return mParent; }
	FName GetNameWithinParentHologram() const { return mHologramNameWithinParent; }
	TArray<AQPHologram*> GetHologramChildren() const;
	/** Returns null if no child has that name. */
	AQPHologram* FindChildHologramByName(FName hologramName) const;
	bool IsDisabled() const { return mIsDisabled; }
	void SetDisabled(bool disabled);

	TSubclassOf<UQPRecipe> GetRecipe() const { return mRecipe; }
	/** Called once, when the preview is spawned. */
	void SetRecipe(TSubclassOf<UQPRecipe> recipe);
	TSubclassOf<AActor> GetActorClass() const { return mBuildClass; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<AActor> GetBuildClass() const { return mBuildClass; }
	void SetBuildClass(TSubclassOf<AActor> buildClass) { mBuildClass = buildClass; }
	/** Returns the product of the recipe. The recipe of a preview must have exactly one product. */
	TSubclassOf<UQPItemDescriptor> GetItemDescriptor() const;
	APawn* GetConstructionInstigator() const { return mConstructionInstigator; }
	void SetConstructionInstigator(APawn* instigator) { mConstructionInstigator = instigator; }
	/** Returns true if a player on this computer holds the preview. */
	bool IsLocalHologram() const;

	// Placement (QPHologramPlacement.cpp). The build gun calls these functions every frame, in this order.

	/** Returns false if the preview cannot be placed at this hit. The preview is then hidden. */
	virtual bool IsValidHitResult(const FHitResult& hitResult) const;
	virtual void PreHologramPlacement(const FHitResult& hitResult);
	/** Returns true if the preview now replaces the building that was hit. */
	virtual bool TryUpgrade(const FHitResult& hitResult) { return false; }
	virtual bool TrySnapToActor(const FHitResult& hitResult) { return false; }
	/** Called if the preview did not snap to the actor at which the player aims. */
	virtual void SetHologramLocationAndRotation(const FHitResult& hitResult) {}
	virtual void PostHologramPlacement(const FHitResult& hitResult);
	/** Raises or lowers a location to the ground. */
	virtual void AdjustForGround(FVector& out_adjustedLocation, FRotator& out_adjustedRotation) {}
	virtual void OnHologramTransformUpdated() {}
	/** Called instead of the placement functions if the hit is not valid. */
	virtual void OnInvalidHitResult() {}
	/** Moves the preview to the locked location plus the nudge offset. Called instead of snapping while the preview is locked. */
	virtual void SetHologramNudgeLocation();

	/** Called when the player confirms a step. Returns true if it was the last step. The building can then be built. */
	virtual bool DoMultiStepPlacement(bool isInputFromARelease) { return true; }
	virtual bool CanTakeNextBuildStep() const { return CanConstruct(); }
	/** Returns true if the player has changed the preview since it was created, for example by taking a build step. */
	UFUNCTION(BlueprintPure)
	virtual bool IsChanged() const { return mIsChanged; }
	void SetIsChanged(bool isChanged) { mIsChanged = isChanged; }
	/** Called when the player cancels. Returns true if the preview went back a step. If false, a new preview replaces it. */
	virtual bool HandleReset() { return false; }
	/** Returns the actor that the new building replaces, or null. */
	virtual AActor* GetUpgradedActor() const { return nullptr; }
	bool IsUpgrade() const { return GetUpgradedActor() != nullptr; }
	/** Takes over the settings of `hologram`, the previous preview. */
	virtual void ReplaceHologram(AQPHologram* hologram, bool takeOverTransform);
	/** Height above the ground at which the preview floats, in cm */
	virtual float GetHologramHoverHeight() const { return 0.f; }
	/** Returns true if the player can aim at wires while holding this preview. Otherwise, the aim passes through wires. */
	virtual bool ShouldBuildGunHitWireMeshes() const { return false; }
	/** Returns true if this preview aims at placed blueprints as a whole, not at their single buildings. */
	virtual bool ShouldBuildGunHitBlueprintProxies() const { return false; }
	UFUNCTION(BlueprintCallable)
	void AddValidHitClass(TSubclassOf<AActor> hitClass) { mValidHitClasses.AddUnique(hitClass); }
	/** Returns the maximum distance to the player, in cm. Negative means the default of the build gun. */
	UFUNCTION(BlueprintNativeEvent)
	float GetBuildGunRangeOverride() const;
	virtual float GetBuildGunRangeOverride_Implementation() const { return -1.f; }
	AQPBuildableBlueprintDesigner* GetBlueprintDesigner() const { return mBlueprintDesigner; }
	void SetInsideBlueprintDesigner(AQPBuildableBlueprintDesigner* designer) { mBlueprintDesigner = designer; }

	// Rotation, locking and nudging (QPHologramMovement.cpp)

	virtual void Scroll(int32 delta);
	virtual void ScrollRotate(int32 delta, int32 step);
	int32 GetScrollRotateValue() const { return mScrollRotation; }
	/** In whole degrees. Also applies to the children. */
	void SetScrollRotateValue(int32 value);
	/**
	 * Returns baseRotation, turned by the player's scroll rotation in whole rotation steps.
	 *
	 * @param onlyScrollAligned   Returns only the scroll rotation, and uses baseRotation to align its steps.
	 */
	float ApplyScrollRotationTo(float baseRotation, bool onlyScrollAligned = false) const;
	/** Rotation step in degrees. If 0, the caller of ScrollRotate chooses the step. */
	UFUNCTION(BlueprintPure)
	virtual int32 GetRotationStep() const { return 0; }
	virtual void UpdateRotationValuesFromTransform();
	virtual void SetSnapToGuideLines(bool isEnabled) { mSnapToGuideLines = isEnabled; }

	UFUNCTION(BlueprintCallable)
	void LockHologramPosition(bool lock);
	UFUNCTION(BlueprintCallable)
	void ToggleHologramPositionLock() { LockHologramPosition(!mIsHologramLocked); }
	UFUNCTION(BlueprintPure)
	virtual bool CanLockHologram() const { return mCanLockHologram; }
	UFUNCTION(BlueprintPure)
	bool IsHologramLocked() const { return mIsHologramLocked; }
	UFUNCTION(BlueprintPure)
	FVector GetHologramLockLocation() const { return mHologramLockLocation; }

	/** The preview has to be locked. */
	UFUNCTION(BlueprintPure)
	virtual bool CanNudgeHologram() const { return mCanNudgeHologram && mIsHologramLocked && !mIsDisabled; }
	UFUNCTION(BlueprintPure)
	virtual float GetNudgeDistance() const;
	/** Limit of the nudge offset on each axis */
	FVector GetMaxNudgeDistance() const;
	UFUNCTION(BlueprintPure)
	FVector GetNudgeOffset() const { return mHologramNudgeOffset; }
	/** Does nothing if the preview cannot be nudged. */
	UFUNCTION(BlueprintCallable)
	void SetNudgeOffset(const FVector& NewNudgeOffset);
	UFUNCTION(BlueprintCallable)
	ENudgeFailReason AddNudgeOffset(const FVector& Offset);
	/** Nudges the preview one step along one of its horizontal axes, in the direction that is closest to `Direction`. */
	UFUNCTION(BlueprintCallable)
	virtual ENudgeFailReason NudgeTowardsWorldDirection(const FVector& Direction);
	/** @param NudgeInput   X is away from the player, Y to the player's right */
	UFUNCTION(BlueprintCallable)
	virtual ENudgeFailReason NudgeHologram(const FVector& NudgeInput, const FHitResult& HitResult);
	/** Returns the preview that moves when the player nudges this one. */
	UFUNCTION(BlueprintPure)
	virtual AQPHologram* GetNudgeHologramTarget() { return this; }

	// Build modes (QPHologramPlacement.cpp)

	UFUNCTION(BlueprintNativeEvent)
	void GetSupportedBuildModes(TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const;
	virtual void GetSupportedBuildModes_Implementation(TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const;
	/** @param buildMode   new mode. Null if the build gun has changed to a mode that is not a UQPHologramBuildModeDescriptor */
	virtual void OnBuildModeChanged(TSubclassOf<UQPHologramBuildModeDescriptor> buildMode) {}
	UFUNCTION(BlueprintPure)
	bool IsCurrentBuildMode(TSubclassOf<UQPHologramBuildModeDescriptor> buildMode) const;
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPHologramBuildModeDescriptor> GetDefaultBuildGunMode() const { return mDefaultBuildMode; }
	UFUNCTION(BlueprintPure)
	EHologramBuildModeCategory GetBuildModeCategory() const { return mBuildModeCategory; }
	/** Returns true if players can build several of these buildings in a row with one click ("zoop"). */
	UFUNCTION(BlueprintPure)
	virtual bool CanBeZooped() const { return false; }

	// Validation and cost (QPHologramValidation.cpp)

	void ResetConstructDisqualifiers();
	void AddConstructDisqualifier(TSubclassOf<UQPConstructDisqualifier> disqualifier)
	{
		mConstructDisqualifiers.AddUnique(disqualifier);
	}
	/** Appends the disqualifiers of this preview and its children, each once. */
	UFUNCTION(BlueprintCallable)
	void GetConstructDisqualifiers(TArray<TSubclassOf<UQPConstructDisqualifier>>& out_constructResults) const;
	/**
	 * Appends the actors that the last check found in the way of this preview or its children, each once. With COR_Soft, appends those that
	 * overlap without preventing construction.
	 */
	void GetThingsInTheWay(
		TArray<const AActor*>& out_things, EClearanceOverlapResult overlapResult = EClearanceOverlapResult::COR_Block) const;
	/** Checks placement and cost, and collects the disqualifiers. Updates the state (valid, warning or error) that the preview shows. */
	void ValidatePlacementAndCost(UQPInventoryComponent* inventory);
	UFUNCTION(BlueprintPure)
	bool CanConstruct() const;

	/** Ingredients of the recipe */
	TArray<FItemAmount> GetBaseCost() const;
	/** Returns the total cost, with one entry for each item class. */
	virtual TArray<FItemAmount> GetCost(bool includeChildren) const;
	virtual int32 GetBaseCostMultiplier() const { return 1; }

	/** Appends pointers to the clearance boxes. The pointers are valid until the preview changes. */
	virtual void GetClearanceData(TArray<const FQPClearanceData*>& out_ClearanceData) const;
	bool HasClearance() const { return mClearanceData.Num() > 0; }
	/** Box that detects nearby buildings */
	UBoxComponent* GetClearanceDetector() const { return mClearanceDetector; }
	bool UsesBuildClearanceOverlapSnapping() const { return mUseBuildClearanceOverlapSnapp; }
	void SetUseAutomaticBuildClearanceOverlapSnapp(bool isEnabled) { mUseAutomaticBuildClearanceOverlapSnapp = isEnabled; }

	// Meshes (QPHologramMeshes.cpp)

	/** Sets the state (valid, warning or error) that the preview and its children show. */
	virtual void SetPlacementMaterialState(EHologramMaterialState materialState);
	/** Returns the state (valid, warning or error) that follows from the current disqualifiers. */
	virtual EHologramMaterialState GetHologramMaterialState() const;
	/** @param bVisible   true shows the preview, despite the function's name */
	UFUNCTION(BlueprintCallable)
	void HideHologram(bool bVisible);
	/** Prepares a mesh for a preview: no collision, no shadow, and HOLOGRAM_MESH_TAG. */
	static void SetupPreviewMesh(UMeshComponent* mesh);

	/** Server: builds what the preview shows. Returns the main actor, or null if there is nothing to build. */
	virtual AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) { return nullptr; }
	/** Called after construction. Returns true if the preview can be used again, false if a new one has to be spawned. */
	virtual bool PrepareForNext() { return false; }
	/** True while a construction request to the server is pending. */
	bool GetIsPendingToBeConstructed() const { return mIsPendingToBeConstructed; }
	void SetIsPendingToBeConstructed(bool isPending) { mIsPendingToBeConstructed = isPending; }

	// Construction message (QPHologramMessage.cpp). Contains all members that are marked CustomSerialization, and the children

	void PreConstructMessageSerialization() override;
	void SerializeConstructMessage(FArchive& ar, const FNetConstructionID& constructionID) override;
	void PostConstructMessageDeserialization() override;

	/** Returns true if a copy of the preview is shown until the new building has arrived from the server. */
	virtual bool ShouldSetupPendingConstructionHologram() const { return true; }
	/**
	 * Makes this preview the pending preview, which is shown until the building arrives from the server. Copies the state of
	 * sourceHologram.
	 */
	virtual void SetupPendingConstructionHologram(AQPHologram* sourceHologram);
	const FNetConstructionID& GetLocalPendingConstructionID() const { return mLocalPendingConstructionID; }
	void SetLocalPendingConstructionID(const FNetConstructionID& id) { mLocalPendingConstructionID = id; }

protected:
	// Build gun and outline of the player who holds the preview, or null

	AQPBuildGun* GetBuildGun() const;
	/** Returns null unless the build gun is in its build state. */
	UQPBuildGunStateBuild* GetBuildState() const;
	UQPOutlineComponent* GetBuilderOutline() const;

	/** Returns the class defaults of the building if it has this type. Otherwise returns null and logs a warning. */
	template <typename T>
	T* GetDefaultBuildable() const
	{
		return static_cast<T*>(GetDefaultBuildable(T::StaticClass()));
	}

	/** Returns true if the console variable QPHologram.Debug is set. */
	static bool IsDebugging();

	/** Plays the snap sound for the player who holds the preview. */
	void OnSnap();
	UFUNCTION(Client, Reliable)
	void Client_PlaySnapSound();

	/** Called when the player scrolls. Rotates or tilts a part of the preview. Returns false to rotate the whole preview instead. */
	virtual bool ScrollPart(int32 degrees) { return false; }
	bool IsValidHitActor(const AActor* hitActor) const;
	/** Transform whose axes define the nudge directions */
	virtual FTransform GetNudgeSpaceTransform() const;
	/** Returns the offset of one nudge step. The step follows the horizontal axis of `space` that is closest to worldDirection. */
	FVector GetNudgeStep(const FTransform& space, const FVector& worldDirection) const;

	virtual void InitializeClearanceData();
	virtual void PostInitializeClearanceData() { SetupClearanceDetector(); }
	/** Creates the detector if necessary, and fits its size to the current clearance. */
	void SetupClearanceDetector();
	/**
	 * Returns the search box for nearby actors, in the preview's space. It reaches 4 times as far as the clearance, and at least `least`
	 * cm.
	 */
	FBox GetReach(double least) const;
	/** Adds disqualifiers if the preview cannot be built at its current location. Subclasses add their own checks. */
	virtual void CheckValidPlacement();
	virtual void CheckCanAfford(UQPInventoryComponent* inventory);
	/** Checks the clearance as if the preview were moved by locationOffset. Called for each building if the preview builds several. */
	virtual void CheckClearance(const FVector& locationOffset);
	/** Appends the actors that the preview is allowed to overlap. */
	virtual void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const;
	/** @param place   transform of the preview that is tested. It may differ from the current transform. */
	virtual EClearanceOverlapResult TestClearanceOverlap(const FQPClearanceData& ownData, const FQPClearanceData& otherData,
		const AActor* otherActor, const FTransform& place) const;
	virtual TSubclassOf<UQPConstructDisqualifier> GetConstructDisqualifierFromClearanceOverlap(
		EClearanceOverlapResult overlapResult, const AActor* actor) const;
	virtual void OnClearanceOverlapResultChanged(AActor* actor, EClearanceOverlapResult overlapResult);
	virtual bool CanIntersectWithDesigner(const AQPBuildableBlueprintDesigner* designer) const;
	/** Returns true if the preview, moved by hologramLocationOffset, would match this existing building. */
	virtual bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const { return false; }

	/** Copies the components of the building to the preview. */
	void SetupComponents();
	/** Copies one component. Returning null skips the component and everything attached to it. */
	virtual USceneComponent* SetupComponent(USceneComponent* attachParent, UActorComponent* componentTemplate,
		const FName& componentName, const FName& attachSocketName);
	/** Creates a movable, attached copy of a component, for use in SetupComponent. The caller registers it. */
	template <typename T>
	static T* DuplicateComponent(USceneComponent* attachParent, const UActorComponent* componentTemplate,
		const FName& componentName, const FName& attachSocketName)
	{
		return CastChecked<T>(DuplicateSceneComponent(attachParent, componentTemplate, componentName, attachSocketName));
	}
	virtual void SetMaterial(UMaterialInterface* material);
	virtual void SetMaterialState(EHologramMaterialState materialState);
	virtual uint8 GetStencilForHologramMaterialState(EHologramMaterialState materialState) const;
	UFUNCTION()
	void OnRep_PlacementMaterialState() { SetMaterialState(mPlacementMaterialState); }

	/** Returns false if a value received in a message is impossible. The message is then rejected before any value is used. */
	virtual bool AreMessageMembersSound() const { return true; }
	/** Returns true if this preview gets such a child while the player places it. SpawnChildren spawns all others. */
	virtual bool MayAddChild(FName childName, const AQPHologram& child) const { return false; }
	virtual void OnPendingConstructionHologramTimeout();

	/** Classes of buildings and vehicles on which the preview can be placed */
	UPROPERTY(EditDefaultsOnly, Transient)
	TArray<TSubclassOf<AActor>> mValidHitClasses;
	UPROPERTY(Replicated)
	TSubclassOf<UQPRecipe> mRecipe;
	UPROPERTY(Replicated)
	TSubclassOf<AActor> mBuildClass;
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<APawn> mConstructionInstigator;
	UPROPERTY()
	TObjectPtr<UAkComponent> mLoopSound;

	/** Boxes around the space that must be free to place the building */
	UPROPERTY()
	TArray<FQPClearanceData> mClearanceData;
	UPROPERTY(Transient)
	TObjectPtr<UBoxComponent> mClearanceDetector;
	/** True if the preview can snap to the sides of other buildings, so that their clearance boxes touch. */
	UPROPERTY(EditDefaultsOnly)
	bool mUseBuildClearanceOverlapSnapp = false;
	/**
	 * Player setting. If true, the preview always snaps to the sides of nearby buildings, otherwise only while mSnapToGuideLines is true.
	 */
	bool mUseAutomaticBuildClearanceOverlapSnapp = false;
	/** True if the preview may extend beyond the edge of a blueprint designer when it is placed on that edge. */
	UPROPERTY(EditDefaultsOnly)
	bool mAllowEdgePlacementInDesignerEvenOnIntersect = false;
	bool mCanBePlacedInBlueprintDesigner = false;
	UPROPERTY()
	TObjectPtr<AQPBuildableBlueprintDesigner> mBlueprintDesigner;
	/** Problems with the current placement. Some of them prevent building, others are only warnings. */
	UPROPERTY()
	TArray<TSubclassOf<UQPConstructDisqualifier>> mConstructDisqualifiers;

	UPROPERTY(EditDefaultsOnly)
	EHologramBuildModeCategory mBuildModeCategory = EHologramBuildModeCategory::HBMC_ActorClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mDefaultBuildMode;

	bool mSnapToGuideLines = false;
	UPROPERTY(EditDefaultsOnly)
	bool mCanLockHologram = true;
	UPROPERTY(EditDefaultsOnly)
	bool mCanNudgeHologram = false;
	bool mIsHologramLocked = false;
	UPROPERTY(EditDefaultsOnly)
	float mDefaultNudgeDistance = 100.f;
	/** Limit of the nudge offset on each axis, in cm. For large previews, half their size is the limit. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxNudgeDistance = 800.f;
	/** Offset from mHologramLockLocation */
	UPROPERTY(CustomSerialization)
	FVector mHologramNudgeOffset = FVector::ZeroVector;
	UPROPERTY(CustomSerialization)
	FVector mHologramLockLocation = FVector::ZeroVector;

	UPROPERTY(ReplicatedUsing = OnRep_PlacementMaterialState)
	EHologramMaterialState mPlacementMaterialState = EHologramMaterialState::HMS_OK;
	UPROPERTY()
	TObjectPtr<UMaterialInterface> mValidPlacementMaterial;
	UPROPERTY()
	TObjectPtr<UMaterialInterface> mInvalidPlacementMaterial;
	/** True for long previews that consist of many meshes, such as belts and tracks. */
	bool mUseSimplifiedHologramMaterial = false;
	/** Separate meshes for parts that the building draws as mesh instances */
	UPROPERTY()
	TArray<TObjectPtr<UStaticMeshComponent>> mGeneratedAbstractComponents;

	UPROPERTY()
	TArray<TObjectPtr<AQPHologram>> mChildren;
	UPROPERTY()
	TMap<FName, TObjectPtr<AQPHologram>> mChildrenNameLookupMap;
	UPROPERTY()
	TObjectPtr<AQPHologram> mParent;
	FName mHologramNameWithinParent;
	UPROPERTY(CustomSerialization)
	bool mIsDisabled = false;
	UPROPERTY(Replicated)
	bool mIsChanged = false;

private:
	/** Rotation that the player has chosen, in whole degrees from -180 to 180. The preview for the next building keeps this rotation. */
	UPROPERTY(Replicated, CustomSerialization)
	int32 mScrollRotation = 0;

	/** Spawns a preview. Its parent is set before its children are spawned and before BeginPlay. */
	static AQPHologram* SpawnPreview(TSubclassOf<UQPRecipe> recipe, AActor* hologramOwner, const FVector& spawnLocation,
		APawn* hologramInstigator, AQPHologram* parent);
	AActor* GetDefaultBuildable(const UClass* type) const;
	static USceneComponent* DuplicateSceneComponent(
		USceneComponent* attachParent, const UActorComponent* componentTemplate, FName componentName, FName attachSocketName);
	void UpdateBlueprintDesigner();
	/** Spawns temporary actors for the lightweight buildings near the preview, so that the clearance check finds them. */
	void MeetBuildingsWithoutActors(const FVector& location, const TArray<const FQPClearanceData*>& ownClearance) const;
	EClearanceOverlapResult CheckClearanceAgainst(const AActor* actor, const TArray<const FQPClearanceData*>& ownClearance,
		const TArray<FQPClearanceData>& otherClearance, const FTransform& place);
	/** Returns true if the location is inside the collision boxes of one of the preview's meshes. */
	bool Covers(const FVector& place) const;
	/** Outlines the overlapping actors for the player who holds the preview. Updates only the outlines that have changed. */
	void ShowClearanceOverlaps();
	void HideClearanceOverlaps();

	void WriteMessageChildren(FArchive& ar, const FNetConstructionID& constructionID);
	void ReadMessageChildren(FArchive& ar, const FNetConstructionID& constructionID);
	AQPHologram* FindOrSpawnMessageChild(FName childName, TSubclassOf<UQPRecipe> recipe);
	void WriteMessageMembers(FArchive& ar);
	void ReadMessageMembers(FArchive& ar);

	// Overlapping actors with their worst result. The first map belongs to the current check, the second to the current outlines.

	TMap<TWeakObjectPtr<AActor>, EClearanceOverlapResult> mClearanceOverlapResults;
	TMap<TWeakObjectPtr<AActor>, EClearanceOverlapResult> mShownClearanceOverlapResults;

	// Location and rotation of the preview when the client sent the message to build it
	UPROPERTY(CustomSerialization)
	FVector mConstructionPosition = FVector::ZeroVector;
	UPROPERTY(CustomSerialization)
	FRotator mConstructionRotation = FRotator::ZeroRotator;

	FNetConstructionID mLocalPendingConstructionID;
	FTimerHandle mPendingConstructionTimeoutHandle;
	bool mIsPendingToBeConstructed = false;
};
