#pragma once

#include "CoreTypes.h"

class FArchive;
class UScriptStruct;

/** Values of one type at equal distances: the elements of an array, or one member of all of them. */
struct FRows
{
	uint8* First;
	int32 Count;
	/** 0 for a value that stands alone. */
	int32 Stride;

	bool IsAlone() const { return Stride == 0; }
	uint8* operator[](int32 index) const { return First + int64(index) * Stride; }
};

/**
 * Whether structs that stand side by side share their tags. Those with a serialiser of their own are written one by one.
 *
 * Kept in the data, so that older ones can be read when a struct gets or loses its serialiser.
 */
bool SerializeIsInRows(FArchive& ar, const UScriptStruct* type);

/** Moves such structs: each tag once, then that member of all of them. They take at least a byte each. */
void SerializeRows(FArchive& ar, const UScriptStruct* type, const FRows& rows);
