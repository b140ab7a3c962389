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
struct FProxmeshInstance
{
	FProxmeshInstance() : Handle(this) {}

	/** The one that callers hold a pointer to. */
	FInstanceHandle Handle;
	/** Null once the instance is gone. */
	UProxmeshComponent* Component = nullptr;
	int32 Index = INDEX_NONE;
	bool bIsHidden = false;
	bool bIsLeaving = false;
	TWeakObjectPtr<AActor> Owner;
	TWeakObjectPtr<UClass> OwnerClass;
	/** The instances of an owner are a ring; this is where the owner stands or stood. */
	const AActor* OwnerAddress = nullptr;
	FProxmeshInstance* Next = this;
	FProxmeshInstance* Previous = this;
};
