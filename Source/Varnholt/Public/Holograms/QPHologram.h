#pragma once

#include "Buildables/QPClearanceInterface.h"
#include "Buildables/QPNetConstructionID.h"
#include "Engine/TimerHandle.h"
#include "GameFramework/Actor.h"
#include "Holograms/QPConstructDisqualifier.h"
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

/** What shares the build mode that a player chose last. */
UENUM(BlueprintType)
enum class EHologramBuildModeCategory : uint8
{
	/** Only what builds the same native class. */
	HBMC_ActorClass,
	HBMC_Architecture,
	HBMC_Pipe
};

/** How a preview looks. */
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

/** How the room that two things need gets in each other's way. A larger value is worse. */
UENUM()
enum class EClearanceOverlapResult : uint8
{
	COR_None,
	COR_Soft,
	COR_Block
};

/**
 * The preview of something that a player is about to build.
 *
 * The player's own machine has one that follows the aim. The server has another: when the player builds, it takes over the first
 * one's state from the construction message and builds from that. It also replicates, to everybody but the builder. A third kind waits
 * on the builder's machine, where the building will stand, until the building arrives.
 *
 * Whoever holds it calls, once a frame: ResetConstructDisqualifiers; the placement, from IsValidHitResult to PostHologramPlacement;
 * ValidatePlacementAndCost. A preview may be a tree: each child has a name within its parent, and disabled ones are left out of price,
 * checks and building. It works without a build gun and without a player.
 */
UCLASS()
class VARNHOLT_API AQPHologram : public AActor, public IQPConstructionMessageInterface
{
	GENERATED_BODY()
public:
	AQPHologram();

	/** On every mesh of a preview: only those change their look with it. */
	static const FName HOLOGRAM_MESH_TAG;

	// Life (QPHologram.cpp).

	/** Null, with a warning, when the recipe builds nothing that has a preview. */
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
	/** For everybody but the builder, who has one of their own. */
	bool IsNetRelevantFor(const AActor* realViewer, const AActor* viewTarget, const FVector& srcLocation) const override;
	void SetActorHiddenInGame(bool hidden) override;

	/** Makes the previews that belong to this one. Called before it begins to play. */
	virtual void SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator) {}
	/** Two children of one name are a mistake in code. */
	void AddChild(AQPHologram* child, FName hologramName);

	AQPHologram* GetParentHologram() const { return mParent; }
	FName GetNameWithinParentHologram() const { return mHologramNameWithinParent; }
	TArray<AQPHologram*> GetHologramChildren() const;
	/** Null for a name that none has. */
	AQPHologram* FindChildHologramByName(FName hologramName) const;
	bool IsDisabled() const { return mIsDisabled; }
	void SetDisabled(bool disabled);

	TSubclassOf<UQPRecipe> GetRecipe() const { return mRecipe; }
	/** Once. */
	void SetRecipe(TSubclassOf<UQPRecipe> recipe);
	TSubclassOf<AActor> GetActorClass() const { return mBuildClass; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<AActor> GetBuildClass() const { return mBuildClass; }
	void SetBuildClass(TSubclassOf<AActor> buildClass) { mBuildClass = buildClass; }
	/** The single product of the recipe. */
	TSubclassOf<UQPItemDescriptor> GetItemDescriptor() const;
	APawn* GetConstructionInstigator() const { return mConstructionInstigator; }
	void SetConstructionInstigator(APawn* instigator) { mConstructionInstigator = instigator; }
	/** Whether a player at this machine holds it. */
	bool IsLocalHologram() const;

	// Where it stands (QPHologramPlacement.cpp). Called in this order, in every frame, by whoever holds it.

	/** Whether it can be seen there at all. */
	virtual bool IsValidHitResult(const FHitResult& hitResult) const;
	virtual void PreHologramPlacement(const FHitResult& hitResult);
	/** Takes the place of what is there. */
	virtual bool TryUpgrade(const FHitResult& hitResult) { return false; }
	virtual bool TrySnapToActor(const FHitResult& hitResult) { return false; }
	/** For a hit that it did not snap to. */
	virtual void SetHologramLocationAndRotation(const FHitResult& hitResult) {}
	virtual void PostHologramPlacement(const FHitResult& hitResult);
	/** Brings a place down or up to the ground below. */
	virtual void AdjustForGround(FVector& out_adjustedLocation, FRotator& out_adjustedRotation) {}
	/** It was moved, by whatever road. */
	virtual void OnHologramTransformUpdated() {}
	/** Instead of all these, where it cannot be seen. */
	virtual void OnInvalidHitResult() {}
	/** Instead of snapping, while it is locked. */
	virtual void SetHologramNudgeLocation();

	/** The player confirms a step. True when it was the last one, and the building can be built. */
	virtual bool DoMultiStepPlacement(bool isInputFromARelease) { return true; }
	virtual bool CanTakeNextBuildStep() const { return CanConstruct(); }
	/** What the player did to it would be lost with it. */
	UFUNCTION(BlueprintPure)
	virtual bool IsChanged() const { return mIsChanged; }
	void SetIsChanged(bool isChanged) { mIsChanged = isChanged; }
	/** The player steps back. False: start over with a new preview. */
	virtual bool HandleReset() { return false; }
	/** What it replaces, or null. */
	virtual AActor* GetUpgradedActor() const { return nullptr; }
	bool IsUpgrade() const { return GetUpgradedActor() != nullptr; }
	/** Takes over what the player chose for the one before. */
	virtual void ReplaceHologram(AQPHologram* hologram, bool takeOverTransform);
	/** How far above the ground it floats. */
	virtual float GetHologramHoverHeight() const { return 0.f; }
	/** Another player's wires count as something to aim at. */
	virtual bool ShouldBuildGunHitWireMeshes() const { return false; }
	/** The player points at placed blueprints, not at their buildings. */
	virtual bool ShouldBuildGunHitBlueprintProxies() const { return false; }
	UFUNCTION(BlueprintCallable)
	void AddValidHitClass(TSubclassOf<AActor> hitClass) { mValidHitClasses.AddUnique(hitClass); }
	/** How far the player reaches with it; negative = as usual. */
	UFUNCTION(BlueprintNativeEvent)
	float GetBuildGunRangeOverride() const;
	virtual float GetBuildGunRangeOverride_Implementation() const { return -1.f; }
	AQPBuildableBlueprintDesigner* GetBlueprintDesigner() const { return mBlueprintDesigner; }
	void SetInsideBlueprintDesigner(AQPBuildableBlueprintDesigner* designer) { mBlueprintDesigner = designer; }

	// Turning, locking and nudging it (QPHologramMovement.cpp).

	virtual void Scroll(int32 delta);
	virtual void ScrollRotate(int32 delta, int32 step);
	int32 GetScrollRotateValue() const { return mScrollRotation; }
	/** Whole degrees, for the children too. */
	void SetScrollRotateValue(int32 value);
	/** That yaw, turned by the player and brought onto a rotation step. */
	float ApplyScrollRotationTo(float baseRotation, bool onlyScrollAligned = false) const;
	/** Degrees; 0 = as the player scrolls. */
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

	/** Only what is locked can be nudged. */
	UFUNCTION(BlueprintPure)
	virtual bool CanNudgeHologram() const { return mCanNudgeHologram && mIsHologramLocked && !mIsDisabled; }
	UFUNCTION(BlueprintPure)
	virtual float GetNudgeDistance() const;
	/** On each axis. */
	FVector GetMaxNudgeDistance() const;
	UFUNCTION(BlueprintPure)
	FVector GetNudgeOffset() const { return mHologramNudgeOffset; }
	/** Where nudging is not allowed, nothing changes. */
	UFUNCTION(BlueprintCallable)
	void SetNudgeOffset(const FVector& NewNudgeOffset);
	UFUNCTION(BlueprintCallable)
	ENudgeFailReason AddNudgeOffset(const FVector& Offset);
	/** One step along whichever of its own axes is closest. */
	UFUNCTION(BlueprintCallable)
	virtual ENudgeFailReason NudgeTowardsWorldDirection(const FVector& Direction);
	/** X is away from the player, Y to the player's right. */
	UFUNCTION(BlueprintCallable)
	virtual ENudgeFailReason NudgeHologram(const FVector& NudgeInput, const FHitResult& HitResult);
	/** The one that moves when this one is nudged. */
	UFUNCTION(BlueprintPure)
	virtual AQPHologram* GetNudgeHologramTarget() { return this; }

	// Ways to build (QPHologramPlacement.cpp).

	UFUNCTION(BlueprintNativeEvent)
	void GetSupportedBuildModes(TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const;
	virtual void GetSupportedBuildModes_Implementation(TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const;
	/** Null where no mode of previews is chosen. */
	virtual void OnBuildModeChanged(TSubclassOf<UQPHologramBuildModeDescriptor> buildMode) {}
	UFUNCTION(BlueprintPure)
	bool IsCurrentBuildMode(TSubclassOf<UQPHologramBuildModeDescriptor> buildMode) const;
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPHologramBuildModeDescriptor> GetDefaultBuildGunMode() const { return mDefaultBuildMode; }
	UFUNCTION(BlueprintPure)
	EHologramBuildModeCategory GetBuildModeCategory() const { return mBuildModeCategory; }
	/** Several can be built in one go. */
	UFUNCTION(BlueprintPure)
	virtual bool CanBeZooped() const { return false; }

	// May it be built there, and who pays (QPHologramValidation.cpp)?

	void ResetConstructDisqualifiers();
	void AddConstructDisqualifier(TSubclassOf<UQPConstructDisqualifier> disqualifier)
	{
		mConstructDisqualifiers.AddUnique(disqualifier);
	}
	/** Appends each reason once, the children's too. */
	UFUNCTION(BlueprintCallable)
	void GetConstructDisqualifiers(TArray<TSubclassOf<UQPConstructDisqualifier>>& out_constructResults) const;
	/** Appends once each what refuses it, or one of its children, by standing there. As the last check found it. */
	void GetThingsInTheWay(TArray<const AActor*>& out_things) const;
	/** Looks for reasons not to build it, and shows the result. */
	void ValidatePlacementAndCost(UQPInventoryComponent* inventory);
	UFUNCTION(BlueprintPure)
	bool CanConstruct() const;

	/** The recipe's ingredients. */
	TArray<FItemAmount> GetBaseCost() const;
	/** Each item once. */
	virtual TArray<FItemAmount> GetCost(bool includeChildren) const;
	virtual int32 GetBaseCostMultiplier() const { return 1; }

	/** Appends. The pointers hold as long as nothing about the preview changes. */
	virtual void GetClearanceData(TArray<const FQPClearanceData*>& out_ClearanceData) const;
	bool HasClearance() const { return mClearanceData.Num() > 0; }
	/** Finds what is near. */
	UBoxComponent* GetClearanceDetector() const { return mClearanceDetector; }
	bool UsesBuildClearanceOverlapSnapping() const { return mUseBuildClearanceOverlapSnapp; }
	void SetUseAutomaticBuildClearanceOverlapSnapp(bool isEnabled) { mUseAutomaticBuildClearanceOverlapSnapp = isEnabled; }

	// Its look (QPHologramMeshes.cpp).

	/** For the children too. */
	virtual void SetPlacementMaterialState(EHologramMaterialState materialState);
	/** What it should look like now. */
	virtual EHologramMaterialState GetHologramMaterialState() const;
	UFUNCTION(BlueprintCallable)
	void HideHologram(bool bVisible);
	/** What all meshes of previews have in common: nothing runs into them, they cast no shadow, and they have the tag. */
	static void SetupPreviewMesh(UMeshComponent* mesh);

	// Building it.

	/** Server. Returns what was built and appends what was built along with it. Null where there is nothing to build. */
	virtual AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) { return nullptr; }
	/** The player builds another one right after it. False: that takes a new preview. */
	virtual bool PrepareForNext() { return false; }
	/** A request to the server is under way. */
	bool GetIsPendingToBeConstructed() const { return mIsPendingToBeConstructed; }
	void SetIsPendingToBeConstructed(bool isPending) { mIsPendingToBeConstructed = isPending; }

	// The construction message (QPHologramMessage.cpp): all members marked as CustomSerialization, and the children.

	void PreConstructMessageSerialization() override;
	void SerializeConstructMessage(FArchive& ar, const FNetConstructionID& constructionID) override;
	void PostConstructMessageDeserialization() override;

	/** Whether a copy of it waits for the building. */
	virtual bool ShouldSetupPendingConstructionHologram() const { return true; }
	/** Turns this one into that copy. */
	virtual void SetupPendingConstructionHologram(AQPHologram* sourceHologram);
	const FNetConstructionID& GetLocalPendingConstructionID() const { return mLocalPendingConstructionID; }
	void SetLocalPendingConstructionID(const FNetConstructionID& id) { mLocalPendingConstructionID = id; }

protected:
	// The gun that holds it. A preview that nobody holds gets null, and goes on without.

	AQPBuildGun* GetBuildGun() const;
	/** Only while the gun builds. */
	UQPBuildGunStateBuild* GetBuildState() const;
	/** Of the player who holds it, at that player's machine. */
	UQPOutlineComponent* GetBuilderOutline() const;

	/** The defaults of what it builds, if that is a building of this kind. Else null, with a warning. */
	template <typename T>
	T* GetDefaultBuildable() const
	{
		return static_cast<T*>(GetDefaultBuildable(T::StaticClass()));
	}

	/** The console asks for what previews are thinking. */
	static bool IsDebugging();

	/** Lets the player hear that it snapped to something. */
	void OnSnap();
	UFUNCTION(Client, Reliable)
	void Client_PlaySnapSound();

	/**
	 * The player scrolls. Later steps turn a part of it by that many degrees, or tilt it, with a value of their own, and return true: the
	 * turn of the whole stays, for the next one.
	 */
	virtual bool ScrollPart(int32 degrees) { return false; }
	bool IsValidHitActor(const AActor* hitActor) const;
	/** The axes along which it is nudged. */
	virtual FTransform GetNudgeSpaceTransform() const;
	/** One step along whichever of these axes is closest to a direction. */
	FVector GetNudgeStep(const FTransform& space, const FVector& worldDirection) const;

	virtual void InitializeClearanceData();
	virtual void PostInitializeClearanceData() { SetupClearanceDetector(); }
	/** Makes the detector large enough for the present clearance. */
	void SetupClearanceDetector();
	/** All that may matter to it, as it sees it: four times its clearance, and at least that far. */
	FBox GetReach(double least) const;
	/** Subclasses add their own checks. */
	virtual void CheckValidPlacement();
	virtual void CheckCanAfford(UQPInventoryComponent* inventory);
	/** As if it stood that much farther on: those that build several at once call it for each. */
	virtual void CheckClearance(const FVector& locationOffset);
	/** Adds what does not count as in its way. */
	virtual void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const;
	/** @param place   where the preview would stand */
	virtual EClearanceOverlapResult TestClearanceOverlap(const FQPClearanceData& ownData, const FQPClearanceData& otherData,
		const AActor* otherActor, const FTransform& place) const;
	virtual TSubclassOf<UQPConstructDisqualifier> GetConstructDisqualifierFromClearanceOverlap(
		EClearanceOverlapResult overlapResult, const AActor* actor) const;
	virtual void OnClearanceOverlapResultChanged(AActor* actor, EClearanceOverlapResult overlapResult);
	virtual bool CanIntersectWithDesigner(const AQPBuildableBlueprintDesigner* designer) const;
	/** The very same stands there already. */
	virtual bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const { return false; }

	/** Copies all of what it builds. */
	void SetupComponents();
	/** Copies one component of it. Null leaves the component and all that hang on it out. */
	virtual USceneComponent* SetupComponent(USceneComponent* attachParent, UActorComponent* componentTemplate,
		const FName& componentName, const FName& attachSocketName);
	/** For SetupComponent: a movable copy that hangs from the parent. The caller registers it. */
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

	/** Members have been read from a message that anybody may have written. False refuses it, before anything is done with them. */
	virtual bool AreMessageMembersSound() const { return true; }
	virtual void OnPendingConstructionHologramTimeout();

	/** What it can be placed on. */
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

	/** The room that the building will need. */
	UPROPERTY()
	TArray<FQPClearanceData> mClearanceData;
	UPROPERTY(Transient)
	TObjectPtr<UBoxComponent> mClearanceDetector;
	/** Presses itself against the clearance of others. */
	UPROPERTY(EditDefaultsOnly)
	bool mUseBuildClearanceOverlapSnapp = false;
	/** Also when the player does not ask for it. */
	bool mUseAutomaticBuildClearanceOverlapSnapp = false;
	/** May reach over the edge of a blueprint designer that it stands on the edge of. */
	UPROPERTY(EditDefaultsOnly)
	bool mAllowEdgePlacementInDesignerEvenOnIntersect = false;
	bool mCanBePlacedInBlueprintDesigner = false;
	UPROPERTY()
	TObjectPtr<AQPBuildableBlueprintDesigner> mBlueprintDesigner;
	/** Why it cannot be built at the moment. */
	UPROPERTY()
	TArray<TSubclassOf<UQPConstructDisqualifier>> mConstructDisqualifiers;

	UPROPERTY(EditDefaultsOnly)
	EHologramBuildModeCategory mBuildModeCategory = EHologramBuildModeCategory::HBMC_ActorClass;
	/** The one that it starts in. */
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
	/** On each axis; large previews go as far as half their size. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxNudgeDistance = 800.f;
	/** From where it was locked. */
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
	/** For long ones that are made of many meshes. */
	bool mUseSimplifiedHologramMaterial = false;
	/** For what the building draws as instances. */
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
	/** Turned by the player, in whole degrees from -180 to 180. The next building begins with it. */
	UPROPERTY(Replicated, CustomSerialization)
	int32 mScrollRotation = 0;

	/** Those that belong to another know it from the start. */
	static AQPHologram* SpawnPreview(TSubclassOf<UQPRecipe> recipe, AActor* hologramOwner, const FVector& spawnLocation,
		APawn* hologramInstigator, AQPHologram* parent);
	AActor* GetDefaultBuildable(const UClass* type) const;
	static USceneComponent* DuplicateSceneComponent(
		USceneComponent* attachParent, const UActorComponent* componentTemplate, FName componentName, FName attachSocketName);
	void UpdateBlueprintDesigner();
	/** Those that lie in the clearance of a preview there have one from now on. */
	void MeetBuildingsWithoutActors(const FVector& location, const TArray<const FQPClearanceData*>& ownClearance) const;
	EClearanceOverlapResult CheckClearanceAgainst(const AActor* actor, const TArray<const FQPClearanceData*>& ownClearance,
		const TArray<FQPClearanceData>& otherClearance, const FTransform& place);
	/** Whether a place would be inside one of its meshes. */
	bool Covers(const FVector& place) const;
	/** Tells the builder what the last check found, as far as it is new. */
	void ShowClearanceOverlaps();
	void HideClearanceOverlaps();

	void WriteMessageChildren(FArchive& ar, const FNetConstructionID& constructionID);
	void ReadMessageChildren(FArchive& ar, const FNetConstructionID& constructionID);
	AQPHologram* FindOrSpawnMessageChild(FName childName, TSubclassOf<UQPRecipe> recipe);
	void WriteMessageMembers(FArchive& ar);
	void ReadMessageMembers(FArchive& ar);

	// What is in its way: as found by the present check, in all its places together, and as the builder sees it.

	TMap<TWeakObjectPtr<AActor>, EClearanceOverlapResult> mClearanceOverlapResults;
	TMap<TWeakObjectPtr<AActor>, EClearanceOverlapResult> mShownClearanceOverlapResults;

	// Where it stood when the message was written.
	UPROPERTY(CustomSerialization)
	FVector mConstructionPosition = FVector::ZeroVector;
	UPROPERTY(CustomSerialization)
	FRotator mConstructionRotation = FRotator::ZeroRotator;

	FNetConstructionID mLocalPendingConstructionID;
	FTimerHandle mPendingConstructionTimeoutHandle;
	bool mIsPendingToBeConstructed = false;
};
