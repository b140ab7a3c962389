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
 * Reads or writes a flag that tells how the structs of an array are stored. If it is true, they are stored member by member, as described
 * at SerializeRows. Structs with custom serialization are stored one after the other.
 *
 * The flag is necessary to read old data if a struct has gained or lost its custom serialization since then.
 */
bool SerializeIsInRows(FArchive& ar, const UScriptStruct* type);

/**
 * Serializes an array of structs member by member: the name and type of a member, then the values of this member in all structs, then the
 * next member. The data has at least one byte for each struct, so that readers can detect an impossible number of structs in damaged data.
 */
void SerializeRows(FArchive& ar, const UScriptStruct* type, const FRows& rows);
