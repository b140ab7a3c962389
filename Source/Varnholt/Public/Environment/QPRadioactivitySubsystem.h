#pragma once

#include "Containers/Queue.h"
#include "Framework/QPSubsystem.h"
#include "Templates/SubclassOf.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPRadioactivitySubsystem.generated.h"

class FQPRadiationField;
class UDamageType;
class UQPItemDescriptor;
class USceneComponent;

/** One thing that gives off radiation. */
struct FRadioactiveEmitter
{
	/** Chosen by the owner; -1 for one that it does not tell apart from others. */
	int32 ID = INDEX_NONE;
	/** Of one unit. */
	float Decay = 0.f;
	int32 Amount = 0;
	/** From the root of the source. */
	FVector RelativeLocation = FVector::ZeroVector;
	FVector WorldLocation = FVector::ZeroVector;
	/** Where it is filed, while it does not move. */
	int32 Cell = INDEX_NONE;
	int32 Slot = INDEX_NONE;
};

/** All that one object gives off. */
USTRUCT()
struct FRadioactiveSource
{
	GENERATED_BODY()

	/** The emitters move with it; null where their locations are those of the world. */
	UPROPERTY()
	TObjectPtr<USceneComponent> AttachRoot;
	TArray<FRadioactiveEmitter> Emitters;
};

/**
 * Knows everything radioactive in the world, on the server, and exposes those to it who have IQPRadiationInterface.
 *
 * The owners of radioactive things report them; what other threads report counts from the next tick.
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
	/** What so many units give at a distance in metres, with so much of it taken by each metre of air. */
	static float calculateIntensity(int32 amount, float decay, float distance, float falloff);

	void BeginPlay() override;
	void Tick(float dt) override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;

	/** One unit of something that is no item. Too weak a decay removes it. */
	void SetEmitter(UObject* owner, USceneComponent* attachRoot, const FVector& location, float decay, int32 id);
	/** Adds or changes an emitter. An amount of 0 removes it. */
	void SetEmitter(UObject* owner, USceneComponent* attachRoot, const FVector& location,
		TSubclassOf<UQPItemDescriptor> itemClass, int32 amount, int32 id);
	void RemoveEmitter(UObject* owner, int32 id);
	void RemoveEmitters(UObject* owner);
	/** Null when the owner has none. */
	const FRadioactiveSource* FindSource(UObject* owner) const;

	// For any thread.

	/** The owner is about to report all of them anew. */
	void ResetEmitters(UObject* owner);
	void SetEmitter_Threadsafe(UObject* owner, USceneComponent* attachRoot, const FVector& location,
		TSubclassOf<UQPItemDescriptor> itemClass, int32 amount, int32 id);
	/** One emitter for each location, all with that amount and id. */
	void SetEmitterArray_Threadsafe(UObject* owner, USceneComponent* attachRoot, const TArray<FVector>& locations,
		const TArray<TSubclassOf<UQPItemDescriptor>>& itemClasses, int32 amount, int32 id);
	void RemoveEmitter_Threadsafe(UObject* owner, int32 id);

	// For scripts.
	UFUNCTION(BlueprintCallable)
	void SetEmitter_Blueprint(UObject* sourceObject, USceneComponent* attachRoot, FVector attachLocation, float decay);
	UFUNCTION(BlueprintCallable)
	void SetEmitterByID_Blueprint(
		UObject* sourceObject, USceneComponent* attachRoot, FVector attachLocation, float decay, int32 UID);
	/** All that the object gives off. */
	UFUNCTION(BlueprintCallable)
	void RemoveEmitter_Blueprint(UObject* sourceObject) { RemoveEmitters(sourceObject); }

private:
	struct FSetEmitterRequest
	{
		TWeakObjectPtr<UObject> Owner;
		TWeakObjectPtr<USceneComponent> AttachRoot;
		FVector Location = FVector::ZeroVector;
		TWeakObjectPtr<UClass> ItemClass;
		/** 0 to remove the emitter. */
		int32 Amount = 0;
		int32 ID = INDEX_NONE;
		/** Removes all of them. */
		bool IsReset = false;
	};

	using FSources = TMap<TObjectPtr<UObject>, FRadioactiveSource>;

	void ApplyRequests();
	void PutEmitter(UObject* owner, USceneComponent* attachRoot, const FVector& location, float decay, int32 amount, int32 id);
	/** In its list, empty if need be. */
	FRadioactiveSource& FindOrAddSource(UObject* owner, USceneComponent* attachRoot);
	FRadioactiveSource* FindKnownSource(UObject* owner);
	void FileEmitter(FRadioactiveEmitter& emitter);
	void UnfileEmitter(FRadioactiveEmitter& emitter);
	/** Sources whose owners have gone without a word. */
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
	/** Sources whose root can move. */
	UPROPERTY()
	TMap<TObjectPtr<UObject>, FRadioactiveSource> mMovingSources;
	TUniquePtr<FQPRadiationField> mField;
	float mTimeSinceLostSources = 0.f;
	/** One queue for both kinds of request: a slot that is emptied and filled again in one frame stays radioactive. */
	TQueue<FSetEmitterRequest, EQueueMode::Mpsc> mRequests;

	/** Actors that radiation may do something to. */
	UPROPERTY()
	TArray<TObjectPtr<AActor>> mPotentiallyAffectedActors;
	/** Actors that are exposed in this tick, and to how much. */
	UPROPERTY()
	TArray<TObjectPtr<AActor>> mAffectedActors;
	TArray<float> mAffectedActorIntensities;

	// As the settings had them when the world began.
	float mMinRadiationThreshold;
	float mRadiationFalloffByDistance;
	float mMinDistanceToSource;
	float mMaxIntensity;
	UPROPERTY()
	TSubclassOf<UDamageType> mRadiationDamageType;
};
