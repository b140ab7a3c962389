#pragma once

// Push-based members are compared only after code has marked them as changed. Any thread may mark a member, without a lock. The next net
// pass reads these marks, for all connections. Marking a member of an object that is not replicated takes almost no time.

#include "CoreTypes.h"

class UObject;

namespace UEPushModelPrivate
{
	/** Marks the member with index `repIndex` (`FProperty::RepIndex`) as changed. `pushId` is the push id of the object. */
	ENGINE_API void MarkPropertyDirty(const UObject* object, int64 pushId, int32 repIndex);
}

/** Marks a member as changed. `Property` is an `FProperty*` of the object's class. */
#define MARK_PROPERTY_DIRTY(Object, Property)                                                                                    \
	UEPushModelPrivate::MarkPropertyDirty(Object, (Object)->GetNetPushIdDynamic(), (Property)->RepIndex)

/** Marks a member as changed: `MARK_PROPERTY_DIRTY_FROM_NAME(AThing, mColor, this)`. */
#define MARK_PROPERTY_DIRTY_FROM_NAME(Class, Member, Object)                                                                     \
	UEPushModelPrivate::MarkPropertyDirty(Object, (Object)->GetNetPushIdDynamic(), int32(Class::ENetFields_Private::Member))
