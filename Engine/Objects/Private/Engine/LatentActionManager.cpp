#include "Engine/LatentActionManager.h"
#include "UObject/Class.h"

FLatentResponse& FLatentResponse::TriggerLink(FName executionFunction, int32 linkage, const FWeakObjectPtr& callbackTarget)
{
	Links.Add({executionFunction, linkage, callbackTarget});
	return *this;
}

FLatentResponse& FLatentResponse::FinishAndTriggerIf(
	bool condition, FName executionFunction, int32 linkage, const FWeakObjectPtr& callbackTarget)
{
	return condition ? DoneIf(true).TriggerLink(executionFunction, linkage, callbackTarget) : *this;
}

FString FPendingLatentAction::GetDescription() const
{
	return TEXT("Not implemented");
}

void FLatentActionManager::ProcessLatentActions(float deltaTime)
{
	// Actions may start and end other actions. Entries are removed after the loop, so that indices stay valid.
	const int32 count = Entries.Num();
	for (int32 index = 0; index < count; ++index)
	{
		if (Entries[index].bOver)
		{
			continue;
		}
		FPendingLatentAction& action = *Entries[index].Action;
		if (!Entries[index].Target.IsValid())
		{
			Entries[index].bOver = true;
			action.NotifyObjectDestroyed();
			continue;
		}
		FLatentResponse response(deltaTime);
		action.UpdateOperation(response);
		Entries[index].bOver |= response.bDone;
		for (const FLatentResponse::FLink& link : response.Links)
		{
			UObject* const target = link.Target.Get();
			UFunction* const function = target ? target->FindFunction(link.Function) : nullptr;
			if (function && link.Linkage != INDEX_NONE)
			{
				int32 linkage = link.Linkage;
				target->ProcessEvent(function, &linkage);
			}
		}
	}
	Entries.RemoveAll([](const FEntry& entry) { return entry.bOver; });
}

FPendingLatentAction* FLatentActionManager::Find(const UObject* callbackTarget, int32 uuid) const
{
	const FEntry* const found = Entries.FindByPredicate(
		[=](const FEntry& entry) { return !entry.bOver && entry.Uuid == uuid && entry.Target.Get() == callbackTarget; });
	return found ? found->Action.Get() : nullptr;
}

void FLatentActionManager::AddNewAction(UObject* callbackTarget, int32 uuid, FPendingLatentAction* action)
{
	Entries.Add({callbackTarget, uuid, TUniquePtr<FPendingLatentAction>(action)});
}

int32 FLatentActionManager::GetNumActionsForObject(const UObject* callbackTarget) const
{
	int32 count = 0;
	for (const FEntry& entry : Entries)
	{
		count += !entry.bOver && entry.Target.Get() == callbackTarget;
	}
	return count;
}
