#pragma once

#include "Containers/Queue.h"
#include "Framework/QPSubsystem.h"
#include "Templates/SubclassOf.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPRadioactivitySubsystem.generated.h"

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

/** Knows everything radioactive in the world, on the server. Its owners report it; reports of other threads count from the next tick. */
UCLASS()
class VARNHOLT_API AQPRadioactivitySubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPRadioactivitySubsystem();

	/** Null on clients. */
	static AQPRadioactivitySubsystem* Get(const UWorld* world);

	void Tick(float dt) override;

	/** Adds or changes an emitter. An amount of 0 removes it. */
	void SetEmitter(UObject* owner, USceneComponent* attachRoot, const FVector& location,
		TSubclassOf<UQPItemDescriptor> itemClass, int32 amount, int32 id);
	void RemoveEmitter(UObject* owner, int32 id);
	/** Null when the owner has none. */
	const FRadioactiveSource* FindSource(UObject* owner) const { return mSources.Find(owner); }

	// For any thread.
	void SetEmitter_Threadsafe(UObject* owner, USceneComponent* attachRoot, const FVector& location,
		TSubclassOf<UQPItemDescriptor> itemClass, int32 amount, int32 id);
	void RemoveEmitter_Threadsafe(UObject* owner, int32 id);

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
	};

	void MoveEmitters();

	UPROPERTY()
	TMap<TObjectPtr<UObject>, FRadioactiveSource> mSources;
	/** One queue for both kinds of request: a slot that is emptied and filled again in one frame stays radioactive. */
	TQueue<FSetEmitterRequest, EQueueMode::Mpsc> mRequests;
};
