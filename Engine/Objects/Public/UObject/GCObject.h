#pragma once

#include "UObject/ReferenceCollector.h"

class FString;

/**
 * Base of C++ classes that own UObjects, but are not UObjects themselves. The objects that they report to the garbage collector are kept
 * alive.
 *
 * May be created and destroyed on any thread. AddReferencedObjects is called on the game thread during garbage collections.
 */
class ENGINE_API FGCObject
{
public:
	FGCObject();
	FGCObject(const FGCObject&) : FGCObject() {}
	FGCObject& operator=(const FGCObject&) { return *this; }
	virtual ~FGCObject();

	virtual void AddReferencedObjects(FReferenceCollector& collector) = 0;
	/** Returns the name under which this FGCObject appears in reports about references to UObjects. */
	virtual FString GetReferencerName() const = 0;

private:
	friend class FObjectCollector;
	static void AddAllReferencedObjects(FReferenceCollector& collector);
};
