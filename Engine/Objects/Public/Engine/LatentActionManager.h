#pragma once

#include "Containers/Map.h"
#include "Templates/UniquePtr.h"
#include "UObject/WeakObjectPtr.h"
#include "LatentActionManager.generated.h"

/** Where a waiting action goes on: which function of which object, and what it is told. */
USTRUCT()
struct FLatentActionInfo
{
	GENERATED_BODY()

	/** Handed to the function, so that one function can serve several actions. INDEX_NONE: nothing follows. */
	UPROPERTY()
	int32 Linkage = INDEX_NONE;
	/** Tells the actions of one object apart. */
	UPROPERTY()
	int32 UUID = INDEX_NONE;
	/** Takes one int32. */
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

/** What an action answers when it is asked whether it is done. */
class ENGINE_API FLatentResponse
{
public:
	explicit FLatentResponse(float elapsedTime) : Elapsed(elapsedTime) {}

	/** Seconds since the last update. */
	float ElapsedTime() const { return Elapsed; }

	/** Ends the action without a further call. */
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

/** Something that takes time: asked in every frame of its world until it is done. */
class ENGINE_API FPendingLatentAction
{
public:
	virtual ~FPendingLatentAction() = default;
	virtual void UpdateOperation(FLatentResponse& response) = 0;
	/** The object that it was started for has gone. */
	virtual void NotifyObjectDestroyed() {}
	/** For people who look at a waiting game. */
	virtual FString GetDescription() const;
};

/** The waiting actions of one world, by the object and the number they were started with. Game thread. */
class ENGINE_API FLatentActionManager
{
public:
	/** Asks every action once. Those that are added meanwhile wait for the next call. */
	void ProcessLatentActions(float deltaTime);

	template <typename T>
	T* FindExistingAction(UObject* callbackTarget, int32 uuid) const
	{
		return static_cast<T*>(Find(callbackTarget, uuid));
	}
	/** Takes the action over. */
	void AddNewAction(UObject* callbackTarget, int32 uuid, FPendingLatentAction* action);
	int32 GetNumActionsForObject(const UObject* callbackTarget) const;

private:
	struct FEntry
	{
		FWeakObjectPtr Target;
		int32 Uuid;
		TUniquePtr<FPendingLatentAction> Action;
		/** Over, and waiting to be taken out: it may be running still. */
		bool bOver = false;
	};
	FPendingLatentAction* Find(const UObject* callbackTarget, int32 uuid) const;

	TArray<FEntry> Entries;
};
