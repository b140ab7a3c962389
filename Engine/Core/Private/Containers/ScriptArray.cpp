#include "Containers/ScriptArray.h"

int32 FScriptArray::Add(int32 count, int32 elementSize, uint32 alignment)
{
	const int32 index = ArrayNum;
	Insert(index, count, elementSize, alignment);
	return index;
}

void FScriptArray::Insert(int32 index, int32 count, int32 elementSize, uint32 alignment)
{
	UE::Containers::CheckRange(index, 0, ArrayNum);
	if (count < 0 || count > ArrayMax - ArrayNum)
	{
		const int32 most = TNumericLimits<int32>::Max();
		Resize(int32(UE::Containers::GetMaxToGrowTo(ArrayNum, count, most, elementSize)), elementSize, alignment);
	}
	const int32 behind = ArrayNum - index;
	ArrayNum += count;
	uint8* const place = static_cast<uint8*>(Data) + SIZE_T(index) * elementSize;
	if (behind)
	{
		FMemory::Memmove(place + SIZE_T(count) * elementSize, place, SIZE_T(behind) * elementSize);
	}
}

void FScriptArray::Remove(int32 index, int32 count, int32 elementSize, uint32 alignment)
{
	UE::Containers::CheckRange(index, count, ArrayNum);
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
