#pragma once

#include "UObject/ReferenceCollector.h"

class FString;

/**
 * Base of C++ classes that own UObjects, but are not UObjects themselves. The objects that such an owner reports stay alive as
 * long as the owner.
 *
 * May be created and destroyed on any thread. AddReferencedObjects is called on the game thread during collections.
 */
class ENGINE_API FGCObject
{
public:
	FGCObject();
	FGCObject(const FGCObject&) : FGCObject() {}
	FGCObject& operator=(const FGCObject&) { return *this; }
	virtual ~FGCObject();

	virtual void AddReferencedObjects(FReferenceCollector& collector) = 0;
	/** Returns a name for the owner, used in reports about what keeps an object alive. */
	virtual FString GetReferencerName() const = 0;

private:
	friend class FObjectCollector;
	static void AddAllReferencedObjects(FReferenceCollector& collector);
};
