#pragma once

#include "UObject/StructLayout.h"

/**
 * Copies the reflected values of an object, and of what lies inside it, onto another.
 *
 * References that point at the source or into it are re-aimed at the target's counterparts, found by name; what has none is
 * copied as well. Everything else that the target's constructor made stays.
 */
class FObjectCopier
{
public:
	/** Properties with any of the flags keep their values. */
	FObjectCopier(const UObject* source, UObject* target, EPropertyFlags skip) : Source(source), Target(target), Skip(skip) {}

	/** One object of the source's tree onto its counterpart. */
	void CopyValues(const UObject* from, UObject* to);

	/** The target's part that stands for an object, or the object itself when it lies outside the source. */
	UObject* FindCounterpart(UObject* object);

private:
	/** True when a reference changed. */
	bool Reaim(const FReferenceMap& map, uint8* value);
	bool Reaim(const FReferencePlace& place, uint8* value);

	const UObject* Source;
	UObject* Target;
	EPropertyFlags Skip;
};
