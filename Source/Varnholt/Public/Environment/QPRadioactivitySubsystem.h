#pragma once

#include "Common/QPSubsystem.h"
#include "Containers/Queue.h"
#include "Templates/SubclassOf.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPRadioactivitySubsystem.generated.h"

class FQPRadiationField;
class UDamageType;
class UQPItemDescriptor;
class USceneComponent;

struct FRadioactiveEmitter
{
	/** Identifies the emitter among those of its owner. -1 if it is never updated or removed separately. */
	int32 ID = INDEX_NONE;
	/** Radiation strength of one unit. The emitter consists of Amount units. */
	float Decay = 0.f;
	int32 Amount = 0;
	/** Location relative to the attach root of the emitter's owner. */
	FVector RelativeLocation = FVector::ZeroVector;
	FVector WorldLocation = FVector::ZeroVector;
	/** Cell and Slot are the position in the radiation field (see FQPRadiationField::FPlace). Both are -1 for moving emitters. */
	int32 Cell = INDEX_NONE;
	int32 Slot = INDEX_NONE;
};

/** All emitters of one owner. */
USTRUCT()
struct FRadioactiveSource
{
	GENERATED_BODY()

	/** Component that the emitters move with. If null, their locations are world locations. */
	UPROPERTY()
	TObjectPtr<USceneComponent> AttachRoot;
	TArray<FRadioactiveEmitter> Emitters;
};

/**
 * Exposes actors with IQPRadiationInterface to the radiation of all radioactive objects. Exists only on the server.
 *
 * Actors and components report the radioactive objects that they contain. Reports from other threads take effect in the next tick.
 */
UCLASS()
class VARNHOLT_API AQPRadioactivitySubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPRadioactivitySubsystem();
	~AQPRadioactivitySubsystem() override;

	/** Null on clients. */
	static AQPRadioactivitySubsystem* Get(const UWorld* world);
	/**
	 * Returns the intensity at a distance in meters. `decay` is the radiation strength of one unit. `falloff` is the fraction that each
	 * meter of air absorbs.
	 */
	static float calculateIntensity(int32 amount, float decay, float distance, float falloff);

	void BeginPlay() override;
	void Tick(float dt) override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;

	/** Adds or updates an emitter that is not an item. Removes the emitter if its strength `decay` is below mMinRadiationThreshold. */
	void SetEmitter(UObject* owner, USceneComponent* attachRoot, const FVector& location, float decay, int32 id);
	/** Adds or updates an emitter. An amount of 0 removes the emitter. */
	void SetEmitter(UObject* owner, USceneComponent* attachRoot, const FVector& location,
		TSubclassOf<UQPItemDescriptor> itemClass, int32 amount, int32 id);
	void RemoveEmitter(UObject* owner, int32 id);
	void RemoveEmitters(UObject* owner);
	/** Null if the owner has no emitters. */
	const FRadioactiveSource* FindSource(UObject* owner) const;

	// Thread-safe functions

	/** Removes all emitters of the owner. Called before the owner reports its emitters again. */
	void ResetEmitters(UObject* owner);
	void SetEmitter_Threadsafe(UObject* owner, USceneComponent* attachRoot, const FVector& location,
		TSubclassOf<UQPItemDescriptor> itemClass, int32 amount, int32 id);
	/** Adds one emitter at each location, for the item class with the same index. */
	void SetEmitterArray_Threadsafe(UObject* owner, USceneComponent* attachRoot, const TArray<FVector>& locations,
		const TArray<TSubclassOf<UQPItemDescriptor>>& itemClasses, int32 amount, int32 id);
	void RemoveEmitter_Threadsafe(UObject* owner, int32 id);

	UFUNCTION(BlueprintCallable)
	void SetEmitter_Blueprint(UObject* sourceObject, USceneComponent* attachRoot, FVector attachLocation, float decay);
	UFUNCTION(BlueprintCallable)
	void SetEmitterByID_Blueprint(
		UObject* sourceObject, USceneComponent* attachRoot, FVector attachLocation, float decay, int32 UID);
	UFUNCTION(BlueprintCallable)
	void RemoveEmitter_Blueprint(UObject* sourceObject) { RemoveEmitters(sourceObject); }

private:
	struct FSetEmitterRequest
	{
		TWeakObjectPtr<UObject> Owner;
		TWeakObjectPtr<USceneComponent> AttachRoot;
		FVector Location = FVector::ZeroVector;
		TWeakObjectPtr<UClass> ItemClass;
		/** 0 removes the emitter. */
		int32 Amount = 0;
		int32 ID = INDEX_NONE;
		/** True to remove all emitters of the owner. */
		bool IsReset = false;
	};

	using FSources = TMap<TObjectPtr<UObject>, FRadioactiveSource>;

	void ApplyRequests();
	void PutEmitter(UObject* owner, USceneComponent* attachRoot, const FVector& location, float decay, int32 amount, int32 id);
	/** Returns the owner's source. New sources go to mMovingSources if attachRoot is movable, otherwise to mSources. */
	FRadioactiveSource& FindOrAddSource(UObject* owner, USceneComponent* attachRoot);
	FRadioactiveSource* FindKnownSource(UObject* owner);
	void FileEmitter(FRadioactiveEmitter& emitter);
	void UnfileEmitter(FRadioactiveEmitter& emitter);
	/** Removes sources whose owners no longer exist. */
	void ForgetLostSources(FSources& sources);
	void MoveEmitters();
	void ExposeActors(float dt);
	void OnActorSpawned(AActor* spawnedActor);
	UFUNCTION()
	void OnActorDestroyed(AActor* destroyedActor);
	UFUNCTION()
	void OnOwnerDestroyed(AActor* destroyedActor);
	UFUNCTION()
	void OnOwnerEndedPlay(AActor* actor, EEndPlayReason::Type reason);

	UPROPERTY()
	TMap<TObjectPtr<UObject>, FRadioactiveSource> mSources;
	/** Sources whose attach root is movable. They are not in mSources. */
	UPROPERTY()
	TMap<TObjectPtr<UObject>, FRadioactiveSource> mMovingSources;
	TUniquePtr<FQPRadiationField> mField;
	float mTimeSinceLostSources = 0.f;
	/** Requests from the thread-safe functions. Setting and removing share one queue, because their order matters. */
	TQueue<FSetEmitterRequest, EQueueMode::Mpsc> mRequests;

	/** All actors with IQPRadiationInterface. */
	UPROPERTY()
	TArray<TObjectPtr<AActor>> mPotentiallyAffectedActors;
	/** Actors that radiation can reach in this tick. */
	UPROPERTY()
	TArray<TObjectPtr<AActor>> mAffectedActors;
	/** Radiation intensity for each actor in mAffectedActors. */
	TArray<float> mAffectedActorIntensities;

	// Settings, as they were when the world began play
	float mMinRadiationThreshold;
	float mRadiationFalloffByDistance;
	float mMinDistanceToSource;
	float mMaxIntensity;
	UPROPERTY()
	TSubclassOf<UDamageType> mRadiationDamageType;
};
