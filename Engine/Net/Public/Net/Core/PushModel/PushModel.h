#pragma once

// Push-based members are compared only after a mark. Marking is free of locks and for any thread; the next net pass sees it, for
// every connection. Where nobody replicates the object it costs next to nothing.

#include "CoreTypes.h"

class UObject;

namespace UEPushModelPrivate
{
	/** By the object's push id and the member's number (`FProperty::RepIndex`). */
	ENGINE_API void MarkPropertyDirty(const UObject* object, int64 pushId, int32 repIndex);
}

/** After a change, for an `FProperty*` of the object's class. */
#define MARK_PROPERTY_DIRTY(Object, Property)                                                                                    \
	UEPushModelPrivate::MarkPropertyDirty(Object, (Object)->GetNetPushIdDynamic(), (Property)->RepIndex)

/** After a change: `MARK_PROPERTY_DIRTY_FROM_NAME(AThing, mColor, this)`. */
#define MARK_PROPERTY_DIRTY_FROM_NAME(Class, Member, Object)                                                                     \
	UEPushModelPrivate::MarkPropertyDirty(Object, (Object)->GetNetPushIdDynamic(), int32(Class::ENetFields_Private::Member))
