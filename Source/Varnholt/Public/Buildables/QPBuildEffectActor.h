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
 * Plays the effect with which new buildings appear. Buildings that are placed together share one actor.
 *
 * The buildings are hidden, and this actor shows copies of their meshes. The items that they cost fly in, and the copies materialize from
 * one end to the other. Then the buildings are shown again.
 *
 * Buildings can join only in the frame in which this actor is spawned. They are always notified of the end, unless the game quits. The
 * server and each client play their own effect.
 */
UCLASS()
class VARNHOLT_API AQPBuildEffectActor : public AActor
{
	GENERATED_BODY()
public:
	AQPBuildEffectActor();

	// Setup before the effect starts

	void SetActor(AActor* actor) { mActors.Add(actor); }
	void SetActors(const TArray<AActor*>& actors);
	/** Adds a lightweight building, which has no actor. */
	void AddAbstractDataEntry(const FLightweightBuildableID& id);
	/** Adds the items of the building's cost, which fly to it. Only beams need `buildable`, because long beams cost more. */
	void SetRecipe(TSubclassOf<UQPRecipe> recipe, const AQPBuildable* buildable = nullptr);
	/** Returns the delegate that is broadcast when the effect has ended for buildings of this class. */
	FBuildEffectEnded& GetBind(const UClass* buildableClass);
	void MarkAsBlueprintBuildEffect() { mIsBlueprint = true; }
	bool HasParticipants() const { return !mActors.IsEmpty() || !mAbstractDataEntries.IsEmpty(); }

	/** Called when a lightweight building is dismantled during the effect. */
	void RemoveAbstractDataEntry(const FLightweightBuildableID& id);
	/** Shows or removes the outline that buildings have while a player is about to dismantle them. */
	void SetDismantle(bool enable);
	void Stop() { Destroy(); }

	uint64 GetSpawnedFrame() const { return mSpawnedFrame; }
	/** True once belts and pipes have begun to appear */
	UFUNCTION(BlueprintPure)
	bool GetDidStartSplineEffect() const { return mDidStartSplineEffect; }
	UFUNCTION(BlueprintPure)
	float GetVolume() const { return mVolume; }
	/** Returns the transform of the point up to which the belts and pipes have materialized. */
	UFUNCTION(BlueprintPure)
	FTransform GetTransformOnSplines(bool bWorldSpace) const;
	/** Called by Blueprint classes when an item that was thrown at the building has arrived there. */
	UFUNCTION(BlueprintCallable)
	virtual void OnCostActorReachedTarget() { mCurrentMaterializeAmount += mMaterializeAmountPerThrow; }

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float dt) override;

protected:
	// Blueprint events

	/** Throws one item from the builder to the building site. */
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

	// Two materials, and the materials that replace them during the effect

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mDecalMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mDecalBuildEffectMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mMaskedColorDecalMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mMaskedColorDecalEffectMaterial;
	/** Used if a material has no effect material */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mBuildEffectFallback;

	/** Target for mProgress, from 0 to 1. Increases each time an item has flown from the builder to the building. */
	UPROPERTY(BlueprintReadWrite)
	float mCurrentMaterializeAmount = 0;
	/** Amount that each item adds to mCurrentMaterializeAmount */
	UPROPERTY(BlueprintReadOnly)
	float mMaterializeAmountPerThrow = 0;
	UPROPERTY(BlueprintReadOnly)
	int32 itemsThrown = 0;
	UPROPERTY()
	TArray<TSubclassOf<UQPItemDescriptor>> mThrowQueue;
	UPROPERTY()
	TArray<FItemAmount> mCost;
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxNumParts = 0;
	UPROPERTY()
	bool mIsBlueprint = false;

	// Timing and look

	/**
	 * Speed of the last stage, in which the glow of the new buildings fades. This stage takes 1 / mEndStageSpeed seconds. If it is 0, the
	 * buildings appear without this stage.
	 */
	UPROPERTY(EditDefaultsOnly)
	float mEndStageSpeed = 1;
	/** Speed at which the effect moves along belts and pipes, in meters per second. If it is 0, they appear at once. */
	UPROPERTY(EditDefaultsOnly)
	float splineBuildEffectSpeed = 0;
	/** True if belts and pipes start to appear after all other buildings. */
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
	/** Classes of buildings that are notified with mOnSplineBuildEffectEnded instead of mOnBuildEffectEnded. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<AActor>> mSplineClasses;
	/** Plane that shows how far the new buildings have materialized */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMeshComponent> mSlicePlane;

	// Bounds of the new buildings (both boxes are the same), and copies of their meshes

	UPROPERTY(BlueprintReadOnly)
	FBox mBounds;
	UPROPERTY(BlueprintReadOnly)
	FBox mActorBounds;
	UPROPERTY()
	TArray<TObjectPtr<UMeshComponent>> mMeshComponents;
	/** Despite the name, these are hidden copies of the building's meshes, which only cast shadows. */
	UPROPERTY()
	TArray<TObjectPtr<UStaticMeshComponent>> mMainMeshes;
	UPROPERTY()
	TArray<TObjectPtr<USplineMeshComponent>> mSplineBuildableComponents;
	/** Splines of the belts and pipes, in the order in which they materialize */
	UPROPERTY()
	TArray<TObjectPtr<USplineComponent>> mOrganizedSplines;

private:
	friend struct FBuildEffectVisuals;

	/** Called shortly after the effect was spawned, when all buildings have been added to it. */
	void Start();
	/** Called when the effect has ended. Shows lightweight buildings again. Buildings with an actor are notified, and show themselves. */
	void SignalEnd();
	/** Removes the copies of buildings that were dismantled since the effect started. */
	void CleanupRemovedBuildables();
	void RemoveCopies(const TArray<UMeshComponent*>& copies);

	// Copies of the buildings (QPBuildEffectVisuals.cpp)

	void CreateVisuals();
	void ResolveMaterial(UMeshComponent* component, TArrayView<const TObjectPtr<UMaterialInterface>> materials);

	// Progress (QPBuildEffectProgress.cpp)

	void SetupThrowQueue();
	void CalculateBuildEffectBounds();
	void SetupSweep();
	float GetTotalSplineLength() const;
	void UpdateCostQueue();
	void UpdateGenericBuildables(float dt);
	void UpdateSplineBuildables(float dt);

	TArray<TWeakObjectPtr<AActor>> mActors;
	TArray<FLightweightBuildableID> mAbstractDataEntries;
	/** Copies of the meshes of each building. Needed to find the copies of a building that is dismantled during the effect. */
	TMap<TWeakObjectPtr<AActor>, TArray<UMeshComponent*>> mActorComponents;
	TMap<FLightweightBuildableID, TArray<UMeshComponent*>> mAbstractDataComponents;
	UPROPERTY()
	FBuildEffectEnded mOnBuildEffectEnded;
	UPROPERTY()
	FBuildEffectEnded mOnSplineBuildEffectEnded;

	// Centers of the four sides of the bounds, and the ends of the line along which the effect moves

	FVector mFrontPoint = FVector::ZeroVector;
	FVector mBackPoint = FVector::ZeroVector;
	FVector mRightPoint = FVector::ZeroVector;
	FVector mLeftPoint = FVector::ZeroVector;
	FVector mBeginLocation = FVector::ZeroVector;
	FVector mEndLocation = FVector::ZeroVector;

	uint64 mSpawnedFrame = 0;
	float mVolume = 0;
	/** From 0 to 1, the new buildings materialize. From 1 to 2, their glow fades. */
	float mProgress = 0;
	float mSplineProgress = 0;
	float mTotalSplineLength = 0;
	bool mHasFinishedGeneric = false;
	bool mHasPlayedThumbSound = false;
	bool mDidStartSplineEffect = false;
	bool mShowSlicePlane = true;
	bool mHasFinished = false;
};
