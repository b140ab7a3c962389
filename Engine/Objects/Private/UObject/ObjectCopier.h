#pragma once

#include "UObject/StructLayout.h"

/**
 * Copies the reflected values of an object, and of its inner objects, to another object.
 *
 * The inner objects of the target are matched with those of the source by name. References to the source or its inner objects are replaced
 * by references to the matching objects in the target. Inner objects of the source that have no match are copied. Inner objects that exist
 * only in the target are kept.
 */
class FObjectCopier
{
public:
	/** Properties with any of the flags in `skip` are not copied. */
	FObjectCopier(const UObject* source, UObject* target, EPropertyFlags skip) : Source(source), Target(target), Skip(skip) {}

	/** `from` is the source or one of its inner objects. */
	void CopyValues(const UObject* from, UObject* to);

	/** Returns the matching object in the target, or the object itself if it is not in the source. */
	UObject* FindCounterpart(UObject* object);

private:
	/** Replace references to source objects by references to the matching target objects. Return true if something changed. */
	bool Reaim(const FReferenceMap& map, uint8* value);
	bool Reaim(const FReferencePlace& place, uint8* value);

	const UObject* Source;
	UObject* Target;
	EPropertyFlags Skip;
};
