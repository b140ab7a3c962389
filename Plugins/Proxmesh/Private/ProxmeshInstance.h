#pragma once

#include "GameFramework/Actor.h"
#include "ProxmeshInstanceHandle.h"
#include "UObject/WeakObjectPtr.h"

class UProxmeshComponent;

/**
 * What the manager knows of one instance.
 *
 * Handles point at it for as long as the world lives, so a record is never used again. The component has its place and its floats.
 */
struct alignas(64) FProxmeshInstance
{
	FProxmeshInstance() : Handle(this) {}

	/** The one that callers hold a pointer to. */
	FInstanceHandle Handle;
	/** Null once the instance is gone. */
	UProxmeshComponent* Component = nullptr;
	int32 Index = INDEX_NONE;
	/** The owner's number for it. In one word with the rest: of millions of these, each is one line of the cache. */
	int32 OwnerIndex : 30 = INDEX_NONE;
	bool bIsHidden : 1 = false;
	bool bIsLeaving : 1 = false;
	TWeakObjectPtr<AActor> Owner;
	TWeakObjectPtr<UClass> OwnerClass;
	/** The instances of an owner are a ring; this is where the owner stands or stood. */
	const AActor* OwnerAddress = nullptr;
	FProxmeshInstance* Next = this;
	FProxmeshInstance* Previous = this;
};
static_assert(sizeof(FProxmeshInstance) == 64);
