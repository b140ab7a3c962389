#pragma once

#include "GameFramework/Actor.h"
#include "ProxmeshInstanceHandle.h"
#include "UObject/WeakObjectPtr.h"

class UProxmeshComponent;

/**
 * Data of one instance, for the manager.
 *
 * Handles point to this record as long as the world exists, so a record is never reused. The component stores the transform and the
 * custom floats.
 */
struct alignas(64) FProxmeshInstance
{
	FProxmeshInstance() : Handle(this) {}

	/** The handle to which callers have a pointer. */
	FInstanceHandle Handle;
	/** Null after the instance was removed. */
	UProxmeshComponent* Component = nullptr;
	int32 Index = INDEX_NONE;
	/**
	 * Index that the owner has assigned. The bit fields keep the record within one cache line, because there can be millions of records.
	 */
	int32 OwnerIndex : 30 = INDEX_NONE;
	bool bIsHidden : 1 = false;
	bool bIsLeaving : 1 = false;
	TWeakObjectPtr<AActor> Owner;
	TWeakObjectPtr<UClass> OwnerClass;
	/** Address of the owner, which may have been destroyed. The instances of an owner form a circular linked list. */
	const AActor* OwnerAddress = nullptr;
	FProxmeshInstance* Next = this;
	FProxmeshInstance* Previous = this;
};
static_assert(sizeof(FProxmeshInstance) == 64);
