#pragma once

#include "CoreTypes.h"

class FArchive;
class UScriptStruct;

/** Values of one type at equal distances in memory: the elements of an array, or one member of all elements. */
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
 * Reads or writes a flag that is true if the structs of an array are stored by member: one tag, then that member of all structs.
 * Structs with custom serialization are stored one by one.
 *
 * This is stored in the data, so that old data can still be read after a struct gained or lost its custom serialization.
 */
bool SerializeIsInRows(FArchive& ar, const UScriptStruct* type);

/** Serializes structs that share their tags: each tag once, then that member of all structs. Takes at least one byte for each struct. */
void SerializeRows(FArchive& ar, const UScriptStruct* type, const FRows& rows);
