#pragma once

// Registration of replicated members:
//
//	void AThing::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
//	{
//		Super::GetLifetimeReplicatedProps(OutLifetimeProps);
//		DOREPLIFETIME(AThing, mColor);
//		DOREPLIFETIME_CONDITION(AThing, mSecret, COND_OwnerOnly);
//	}
//
// The macros require that the parameter is called OutLifetimeProps. The members have to be marked Replicated or ReplicatedUsing. If a
// member is registered twice, the last registration counts.

#include "UObject/Class.h"
#include "UObject/CoreNet.h"

/** Options for DOREPLIFETIME_WITH_PARAMS. */
struct FDoRepLifetimeParams
{
	ELifetimeCondition Condition = COND_None;
	ELifetimeRepNotifyCondition RepNotifyCondition = REPNOTIFY_OnChanged;
	/** True if changes of the member are only sent after a call of MARK_PROPERTY_DIRTY_FROM_NAME. */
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

/** Removes a member that a parent class has registered. */
#define DISABLE_REPLICATED_PROPERTY(Class, Member)                                                                               \
	DisableReplicatedLifetimeProperty(                                                                                           \
		GetReplicatedProperty(Class::StaticClass(), int32(Class::ENetFields_Private::Member)), OutLifetimeProps)

/** Returns the member that has the index `repIndex` in ENetFields_Private. */
ENGINE_API const FProperty* GetReplicatedProperty(UClass* type, int32 repIndex);
/** For a fixed array, adds one entry for each element. */
ENGINE_API void RegisterReplicatedLifetimeProperty(
	const FProperty* property, TArray<FLifetimeProperty>& outProperties, const FDoRepLifetimeParams& params);
ENGINE_API void DisableReplicatedLifetimeProperty(const FProperty* property, TArray<FLifetimeProperty>& outProperties);
