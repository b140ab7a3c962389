#pragma once

#include "Containers/Map.h"
#include "Templates/UniquePtr.h"
#include "UObject/WeakObjectPtr.h"
#include "LatentActionManager.generated.h"

/** Callback for the end of a latent action: object, function and argument. A latent action is an action that takes several frames. */
USTRUCT()
struct FLatentActionInfo
{
	GENERATED_BODY()

	/**
	 * Number that is passed to ExecutionFunction, so that the function can distinguish several actions. If INDEX_NONE, the function is not
	 * called.
	 */
	UPROPERTY()
	int32 Linkage = INDEX_NONE;
	/** Identifies the action among all actions with the same CallbackTarget. */
	UPROPERTY()
	int32 UUID = INDEX_NONE;
	/** Name of the function that is called on CallbackTarget. Its only parameter is an int32. */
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

/** Passed to each update of an action. The action calls the functions of this class to report that it has ended. */
class ENGINE_API FLatentResponse
{
public:
	explicit FLatentResponse(float elapsedTime) : Elapsed(elapsedTime) {}

	/** Seconds since the last update. */
	float ElapsedTime() const { return Elapsed; }

	/** Ends the action if `condition` is true. The callback function of the action is not called. */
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

/** Latent action: an action that takes several frames. Updated in every frame of its world until it is done. */
class ENGINE_API FPendingLatentAction
{
public:
	virtual ~FPendingLatentAction() = default;
	virtual void UpdateOperation(FLatentResponse& response) = 0;
	/** Called when the object for which the action was started no longer exists. */
	virtual void NotifyObjectDestroyed() {}
	/** For debugging. */
	virtual FString GetDescription() const;
};

/** Actions of one world that take several frames. Each is identified by an object and a UUID. Game thread only. */
class ENGINE_API FLatentActionManager
{
public:
	/** Updates every action once. Actions that are added during this call are first updated by the next call. */
	void ProcessLatentActions(float deltaTime);

	template <typename T>
	T* FindExistingAction(UObject* callbackTarget, int32 uuid) const
	{
		return static_cast<T*>(Find(callbackTarget, uuid));
	}
	/** The manager deletes the action when it has ended. */
	void AddNewAction(UObject* callbackTarget, int32 uuid, FPendingLatentAction* action);
	int32 GetNumActionsForObject(const UObject* callbackTarget) const;

private:
	struct FEntry
	{
		FWeakObjectPtr Target;
		int32 Uuid;
		TUniquePtr<FPendingLatentAction> Action;
		/** True if the action has ended. ProcessLatentActions removes such actions at its end, because its loop needs stable indices. */
		bool bOver = false;
	};
	FPendingLatentAction* Find(const UObject* callbackTarget, int32 uuid) const;

	TArray<FEntry> Entries;
};
