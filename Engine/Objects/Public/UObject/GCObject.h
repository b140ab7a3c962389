#pragma once

#include "UObject/ReferenceCollector.h"

class FString;

/**
 * A plain C++ owner of objects: what it reports lives as long as it does.
 *
 * May be made and destroyed on any thread; asked on the game thread, during collections.
 */
class ENGINE_API FGCObject
{
public:
	FGCObject();
	FGCObject(const FGCObject&) : FGCObject() {}
	FGCObject& operator=(const FGCObject&) { return *this; }
	virtual ~FGCObject();

	virtual void AddReferencedObjects(FReferenceCollector& collector) = 0;
	/** Names the owner where somebody asks what keeps an object alive. */
	virtual FString GetReferencerName() const = 0;

private:
	friend class FObjectCollector;
	static void AddAllReferencedObjects(FReferenceCollector& collector);
};
