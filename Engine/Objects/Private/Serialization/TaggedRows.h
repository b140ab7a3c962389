#pragma once

#include "CoreTypes.h"

class FArchive;
class UScriptStruct;

/** Values of one type at equal distances in memory. Either the elements of an array, or the same member of all elements. */
struct FRows
{
	uint8* First;
	int32 Count;
	/** Distance between two values in bytes. 0 for a single value. */
	int32 Stride;

	bool IsAlone() const { return Stride == 0; }
	uint8* operator[](int32 index) const { return First + int64(index) * Stride; }
};

/**
 * Reads or writes whether an array of structs is stored member by member (see SerializeRows) or struct by struct.
 *
 * The flag keeps old data readable after a struct has gained or lost its custom serialization.
 */
bool SerializeIsInRows(FArchive& ar, const UScriptStruct* type);

/**
 * Serializes an array of structs member by member: name and type of a member, then its values in all structs, then the next member. The
 * data has at least one byte for each struct, so that readers can detect an impossible count.
 */
void SerializeRows(FArchive& ar, const UScriptStruct* type, const FRows& rows);
