#pragma once

#include "Containers/Array.h"

/**
 * Access to a TArray without its element type. For code that gets the size and alignment of the elements only at run time.
 *
 * To use it, cast the address of a TArray<T> with the default allocator to this class. Both classes have the same three members. Elements
 * are moved byte by byte. The caller has to construct elements after adding them, and destroy elements before removing them.
 */
class ENGINE_API FScriptArray
{
public:
	void* GetData() { return Data; }
	const void* GetData() const { return Data; }
	int32 Num() const { return ArrayNum; }
	int32 Max() const { return ArrayMax; }
	bool IsValidIndex(int32 index) const { return index >= 0 && index < ArrayNum; }

	/** Returns the index of the first new element. The new memory is uninitialized. */
	int32 Add(int32 count, int32 elementSize, uint32 alignment);
	void Insert(int32 index, int32 count, int32 elementSize, uint32 alignment);
	void Remove(int32 index, int32 count, int32 elementSize, uint32 alignment);
	/** Frees the memory, except for room for `slack` elements. */
	void Empty(int32 slack, int32 elementSize, uint32 alignment);

private:
	void Resize(int32 newMax, int32 elementSize, uint32 alignment);

	void* Data = nullptr;
	int32 ArrayNum = 0;
	int32 ArrayMax = 0;
};

static_assert(sizeof(FScriptArray) == sizeof(TArray<uint8>));
