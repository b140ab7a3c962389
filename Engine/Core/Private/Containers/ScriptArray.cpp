#include "Containers/ScriptArray.h"

int32 FScriptArray::Add(int32 count, int32 elementSize, uint32 alignment)
{
	const int32 index = ArrayNum;
	Insert(index, count, elementSize, alignment);
	return index;
}

void FScriptArray::Insert(int32 index, int32 count, int32 elementSize, uint32 alignment)
{
	check(index >= 0 && index <= ArrayNum && count >= 0 && count <= TNumericLimits<int32>::Max() - ArrayNum);
	const int32 behind = ArrayNum - index;
	ArrayNum += count;
	if (ArrayNum > ArrayMax)
	{
		Resize(UE::Containers::GrowthFor(ArrayNum, elementSize), elementSize, alignment);
	}
	uint8* const place = static_cast<uint8*>(Data) + SIZE_T(index) * elementSize;
	if (behind)
	{
		FMemory::Memmove(place + SIZE_T(count) * elementSize, place, SIZE_T(behind) * elementSize);
	}
}

void FScriptArray::Remove(int32 index, int32 count, int32 elementSize, uint32 alignment)
{
	check(index >= 0 && count >= 0 && count <= ArrayNum - index);
	uint8* const place = static_cast<uint8*>(Data) + SIZE_T(index) * elementSize;
	if (const int32 behind = ArrayNum - index - count)
	{
		FMemory::Memmove(place, place + SIZE_T(count) * elementSize, SIZE_T(behind) * elementSize);
	}
	ArrayNum -= count;
}

void FScriptArray::Empty(int32 slack, int32 elementSize, uint32 alignment)
{
	ArrayNum = 0;
	Resize(slack, elementSize, alignment);
}

void FScriptArray::Resize(int32 newMax, int32 elementSize, uint32 alignment)
{
	check(newMax >= 0);
	if (newMax != ArrayMax)
	{
		Data = FMemory::Realloc(Data, SIZE_T(newMax) * elementSize, alignment);
		ArrayMax = newMax;
	}
}
