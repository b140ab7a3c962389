#pragma once

#include "Buildables/QPRuntimeBuildableInstanceData.h"
#include "Containers/Map.h"
#include "Curves/CurveFloat.h"
#include "GameFramework/Actor.h"
#include "Inventory/QPInventoryTypes.h"
#include "QPBuildEffectActor.generated.h"

class AQPBuildable;
class UMaterialInterface;
class UMeshComponent;
class UQPRecipe;
class USplineComponent;
class USplineMeshComponent;
class UStaticMeshComponent;

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FBuildEffectEnded);

/**
 * Lets new buildings appear: all that were placed together share one.
 *
 * They hide, and this actor shows copies of their meshes. What they cost flies in from the builder, the copies take shape from one end
 * to the other, belts and pipes last; then the buildings show themselves again. Who takes part says so in the frame in which the actor
 * is made, and hears of the end in any case, unless the game ends. Each machine plays its own.
 */
UCLASS()
class VARNHOLT_API AQPBuildEffectActor : public AActor
{
	GENERATED_BODY()
public:
	AQPBuildEffectActor();

	// Before it starts.

	void SetActor(AActor* actor) { mActors.Add(actor); }
	void SetActors(const TArray<AActor*>& actors);
	/** A building without an actor. */
	void AddAbstractDataEntry(const FLightweightBuildableID& id);
	/** What the recipe costs flies in, too. Long buildings cost more. */
	void SetRecipe(TSubclassOf<UQPRecipe> recipe, const AQPBuildable* buildable = nullptr);
	/** What buildings of that class listen to. */
	FBuildEffectEnded& GetBind(const UClass* buildableClass);
	void MarkAsBlueprintBuildEffect() { mIsBlueprint = true; }
	bool HasParticipants() const { return !mActors.IsEmpty() || !mAbstractDataEntries.IsEmpty(); }

	/** It is about to be taken down again. */
	void RemoveAbstractDataEntry(const FLightweightBuildableID& id);
	/** Outlines the copies, as a building that is looked at to be taken down. */
	void SetDismantle(bool enable);
	void Stop() { Destroy(); }

	/** The frame in which it was made. */
	uint64 GetSpawnedFrame() const { return mSpawnedFrame; }
	/** Whether belts and pipes have begun. */
	UFUNCTION(BlueprintPure)
	bool GetDidStartSplineEffect() const { return mDidStartSplineEffect; }
	UFUNCTION(BlueprintPure)
	float GetVolume() const { return mVolume; }
	/** How far belts and pipes have come. */
	UFUNCTION(BlueprintPure)
	FTransform GetTransformOnSplines(bool bWorldSpace) const;
	/** Content says that something it has thrown is there. */
	UFUNCTION(BlueprintCallable)
	virtual void OnCostActorReachedTarget() { mCurrentMaterializeAmount += mMaterializeAmountPerThrow; }

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float dt) override;

protected:
	// For content.

	/** Throws one item from the builder to the site. */
	UFUNCTION(BlueprintImplementableEvent)
	void SpawnCostEffectActor(
		const FTransform& SpawnLocation, FVector TargetLocation, float TargetExtent, TSubclassOf<UQPItemDescriptor> Item);
	UFUNCTION(BlueprintImplementableEvent)
	void PlayThumbSound();
	UFUNCTION(BlueprintImplementableEvent)
	void UpdateVFX(float duration);
	UFUNCTION(BlueprintImplementableEvent)
	void UpdateSplineVFX(float duration);
	UFUNCTION(BlueprintImplementableEvent)
	void PlayBuildFinishedEffect();

	// Materials that have another one for the effect without saying so themselves.

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mDecalMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mDecalBuildEffectMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mMaskedColorDecalMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mMaskedColorDecalEffectMaterial;
	/** For materials that have none. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mBuildEffectFallback;

	/** How far the copies shall take shape: more with each item that arrives. */
	UPROPERTY(BlueprintReadWrite)
	float mCurrentMaterializeAmount = 0;
	/** What each item adds. */
	UPROPERTY(BlueprintReadOnly)
	float mMaterializeAmountPerThrow = 0;
	UPROPERTY(BlueprintReadOnly)
	int32 itemsThrown = 0;
	/** What still has to be thrown. */
	UPROPERTY()
	TArray<TSubclassOf<UQPItemDescriptor>> mThrowQueue;
	UPROPERTY()
	TArray<FItemAmount> mCost;
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxNumParts = 0;
	UPROPERTY()
	bool mIsBlueprint = false;

	// How long it takes, and what it looks like meanwhile.

	/** Of the last part, in which the copies cool down. */
	UPROPERTY(EditDefaultsOnly)
	float mEndStageSpeed = 1;
	/** Belts and pipes, in metres a second. */
	UPROPERTY(EditDefaultsOnly)
	float splineBuildEffectSpeed = 0;
	/** They wait for everything else, and that much longer if it is negative. */
	UPROPERTY(EditDefaultsOnly)
	bool mShouldDelayBelts = true;
	UPROPERTY(EditDefaultsOnly)
	float mSplineDelayOffset = -0.2f;
	UPROPERTY(EditDefaultsOnly)
	float mThumbSoundPlayTime = 1;
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mOffsetCurve;
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mVolumeCurve;
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mGlowCurve;
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mFadeCurve;
	/** Buildings that listen to the end of belts and pipes. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<AActor>> mSplineClasses;
	/** Lies where the copies take shape. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMeshComponent> mSlicePlane;

	// The copies.

	UPROPERTY(BlueprintReadOnly)
	FBox mBounds;
	UPROPERTY(BlueprintReadOnly)
	FBox mActorBounds;
	UPROPERTY()
	TArray<TObjectPtr<UMeshComponent>> mMeshComponents;
	/** Unseen, for their shadows. */
	UPROPERTY()
	TArray<TObjectPtr<UStaticMeshComponent>> mMainMeshes;
	UPROPERTY()
	TArray<TObjectPtr<USplineMeshComponent>> mSplineBuildableComponents;
	/** The courses of belts and pipes, one behind the other. */
	UPROPERTY()
	TArray<TObjectPtr<USplineComponent>> mOrganizedSplines;

private:
	friend struct FBuildEffectVisuals;

	/** Time to begin: everybody who takes part is there. */
	void Start();
	/** Once. Buildings without actors are shown again here, the others do it themselves. */
	void SignalEnd();
	/** They were taken down meanwhile. */
	void CleanupRemovedBuildables();
	void RemoveCopies(const TArray<UMeshComponent*>& copies);

	// The copies (QPBuildEffectVisuals.cpp).

	void CreateVisuals();
	void ResolveMaterial(UMeshComponent* component, TArrayView<const TObjectPtr<UMaterialInterface>> materials);

	// Its course (QPBuildEffectProgress.cpp).

	void SetupThrowQueue();
	void CalculateBuildEffectBounds();
	void SetupSweep();
	float GetTotalSplineLength() const;
	void UpdateCostQueue();
	void UpdateGenericBuildables(float dt);
	void UpdateSplineBuildables(float dt);

	TArray<TWeakObjectPtr<AActor>> mActors;
	TArray<FLightweightBuildableID> mAbstractDataEntries;
	/** Which copies go when somebody leaves. */
	TMap<TWeakObjectPtr<AActor>, TArray<UMeshComponent*>> mActorComponents;
	TMap<FLightweightBuildableID, TArray<UMeshComponent*>> mAbstractDataComponents;
	UPROPERTY()
	FBuildEffectEnded mOnBuildEffectEnded;
	UPROPERTY()
	FBuildEffectEnded mOnSplineBuildEffectEnded;

	// The middles of the four sides, and between which of them the copies take shape.

	FVector mFrontPoint = FVector::ZeroVector;
	FVector mBackPoint = FVector::ZeroVector;
	FVector mRightPoint = FVector::ZeroVector;
	FVector mLeftPoint = FVector::ZeroVector;
	FVector mBeginLocation = FVector::ZeroVector;
	FVector mEndLocation = FVector::ZeroVector;

	uint64 mSpawnedFrame = 0;
	float mVolume = 0;
	/** Up to 1 the copies take shape, up to 2 they cool down. */
	float mProgress = 0;
	float mSplineProgress = 0;
	float mTotalSplineLength = 0;
	bool mHasFinishedGeneric = false;
	bool mHasPlayedThumbSound = false;
	bool mDidStartSplineEffect = false;
	bool mShowSlicePlane = true;
	bool mHasFinished = false;
};
