#pragma once

// How a class says which of its members are replicated:
//
//	void AThing::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
//	{
//		Super::GetLifetimeReplicatedProps(OutLifetimeProps);
//		DOREPLIFETIME(AThing, mColor);
//		DOREPLIFETIME_CONDITION(AThing, mSecret, COND_OwnerOnly);
//	}
//
// The parameter has to have that name. Members are marked Replicated or ReplicatedUsing; the last registration of one wins.

#include "UObject/Class.h"
#include "UObject/CoreNet.h"

/** The less usual choices. */
struct FDoRepLifetimeParams
{
	ELifetimeCondition Condition = COND_None;
	ELifetimeRepNotifyCondition RepNotifyCondition = REPNOTIFY_OnChanged;
	/** The member is compared only after a mark: MARK_PROPERTY_DIRTY_FROM_NAME. */
	bool bIsPushBased = false;
};

#define DOREPLIFETIME_WITH_PARAMS(Class, Member, Params)                                                                         \
	RegisterReplicatedLifetimeProperty(                                                                                          \
		GetReplicatedProperty(Class::StaticClass(), int32(Class::ENetFields_Private::Member)), OutLifetimeProps, Params)

#define DOREPLIFETIME(Class, Member) DOREPLIFETIME_WITH_PARAMS(Class, Member, FDoRepLifetimeParams())

#define DOREPLIFETIME_CONDITION(Class, Member, LifetimeCondition)                                                                \
	DOREPLIFETIME_WITH_PARAMS(Class, Member, (FDoRepLifetimeParams{LifetimeCondition}))

#define DOREPLIFETIME_CONDITION_NOTIFY(Class, Member, LifetimeCondition, NotifyCondition)                                        \
	DOREPLIFETIME_WITH_PARAMS(Class, Member, (FDoRepLifetimeParams{LifetimeCondition, NotifyCondition}))

/** Takes back what a parent registered. */
#define DISABLE_REPLICATED_PROPERTY(Class, Member)                                                                               \
	DisableReplicatedLifetimeProperty(                                                                                           \
		GetReplicatedProperty(Class::StaticClass(), int32(Class::ENetFields_Private::Member)), OutLifetimeProps)

/** The member with that number. */
ENGINE_API const FProperty* GetReplicatedProperty(UClass* type, int32 repIndex);
/** Also for members that are looked up by name. A fixed array counts one for each element. */
ENGINE_API void RegisterReplicatedLifetimeProperty(
	const FProperty* property, TArray<FLifetimeProperty>& outProperties, const FDoRepLifetimeParams& params);
ENGINE_API void DisableReplicatedLifetimeProperty(const FProperty* property, TArray<FLifetimeProperty>& outProperties);
