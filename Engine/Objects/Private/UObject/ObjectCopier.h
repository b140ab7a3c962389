#pragma once

#include "UObject/StructLayout.h"

/**
 * Copies the reflected values of an object, and of the objects inside it, to another object.
 *
 * References to the source, or to objects inside it, are replaced by references to their counterparts in the target, which
 * are found by name. Inner objects without a counterpart are copied as well. Other objects that the target's constructor
 * created are kept.
 */
class FObjectCopier
{
public:
	/** Properties with any of the flags in `skip` keep their values. */
	FObjectCopier(const UObject* source, UObject* target, EPropertyFlags skip) : Source(source), Target(target), Skip(skip) {}

	/** Copies the values of one object inside the source to its counterpart. */
	void CopyValues(const UObject* from, UObject* to);

	/** Returns the counterpart of an object in the target, or the object itself if it is outside the source. */
	UObject* FindCounterpart(UObject* object);

private:
	/** Replace references to the source by references to the target. Return true if a reference changed. */
	bool Reaim(const FReferenceMap& map, uint8* value);
	bool Reaim(const FReferencePlace& place, uint8* value);

	const UObject* Source;
	UObject* Target;
	EPropertyFlags Skip;
};
