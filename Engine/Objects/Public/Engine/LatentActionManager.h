#pragma once

#include "Containers/Map.h"
#include "Templates/UniquePtr.h"
#include "UObject/WeakObjectPtr.h"
#include "LatentActionManager.generated.h"

/** Callback of a latent action, which is an action that takes several frames: the object, the function and its argument. */
USTRUCT()
struct FLatentActionInfo
{
	GENERATED_BODY()

	/** Argument of the function, so that one function can serve several actions. INDEX_NONE means that no function is called. */
	UPROPERTY()
	int32 Linkage = INDEX_NONE;
	/** Distinguishes the actions of one object. */
	UPROPERTY()
	int32 UUID = INDEX_NONE;
	/** Name of a function with one int32 parameter. */
	UPROPERTY()
	FName ExecutionFunction;
	UPROPERTY()
	TObjectPtr<UObject> CallbackTarget;

	FLatentActionInfo() = default;
	FLatentActionInfo(int32 linkage, int32 uuid, const TCHAR* functionName, UObject* callbackTarget)
		: Linkage(linkage), UUID(uuid), ExecutionFunction(functionName), CallbackTarget(callbackTarget)
	{
	}
};

/** Result of one update of an action. */
class ENGINE_API FLatentResponse
{
public:
	explicit FLatentResponse(float elapsedTime) : Elapsed(elapsedTime) {}

	/** Seconds since the last update. */
	float ElapsedTime() const { return Elapsed; }

	/** Ends the action without calling its function. */
	FLatentResponse& DoneIf(bool condition)
	{
		bDone |= condition;
		return *this;
	}
	FLatentResponse& TriggerLink(FName executionFunction, int32 linkage, const FWeakObjectPtr& callbackTarget);
	FLatentResponse& FinishAndTriggerIf(
		bool condition, FName executionFunction, int32 linkage, const FWeakObjectPtr& callbackTarget);

private:
	friend class FLatentActionManager;
	struct FLink
	{
		FName Function;
		int32 Linkage;
		FWeakObjectPtr Target;
	};

	TArray<FLink, TInlineAllocator<2>> Links;
	float Elapsed;
	bool bDone = false;
};

/** Latent action. Updated in every frame of its world until it is done. */
class ENGINE_API FPendingLatentAction
{
public:
	virtual ~FPendingLatentAction() = default;
	virtual void UpdateOperation(FLatentResponse& response) = 0;
	/** Called when the object for which the action was started no longer exists. */
	virtual void NotifyObjectDestroyed() {}
	/** Returns a description of the pending action, for debugging. */
	virtual FString GetDescription() const;
};

/** Pending actions of one world, identified by the object and the UUID with which they were started. Game thread only. */
class ENGINE_API FLatentActionManager
{
public:
	/** Updates every action once. Actions that are added meanwhile wait for the next call. */
	void ProcessLatentActions(float deltaTime);

	template <typename T>
	T* FindExistingAction(UObject* callbackTarget, int32 uuid) const
	{
		return static_cast<T*>(Find(callbackTarget, uuid));
	}
	/** Takes ownership of the action. */
	void AddNewAction(UObject* callbackTarget, int32 uuid, FPendingLatentAction* action);
	int32 GetNumActionsForObject(const UObject* callbackTarget) const;

private:
	struct FEntry
	{
		FWeakObjectPtr Target;
		int32 Uuid;
		TUniquePtr<FPendingLatentAction> Action;
		/** True if the action has ended. Its entry is removed later, because the action may still be running. */
		bool bOver = false;
	};
	FPendingLatentAction* Find(const UObject* callbackTarget, int32 uuid) const;

	TArray<FEntry> Entries;
};
