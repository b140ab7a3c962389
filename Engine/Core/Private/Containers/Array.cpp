#include "Containers/Array.h"

void UE::Containers::ReportBadIndex(int64 index, int64 num)
{
	UE::Assert::Fail("IsValidIndex(index)", __FILE__, __LINE__, TEXT("Index %lld is outside an array of %lld"), index, num);
}

void UE::Containers::ReportBadNum(int64 num)
{
	UE::Assert::Fail("num >= 0", __FILE__, __LINE__, TEXT("A container cannot hold %lld elements"), num);
}

int64 UE::Containers::GetMaxToGrowTo(int64 num, int64 count, int64 most, SIZE_T elementSize)
{
	if (count < 0 || count > most - num)
	{
		ReportBadNum(count < 0 ? count : int64(uint64(num) + uint64(count)));
	}
	const int64 newNum = num + count;
	if (num == 0 && count > 1)
	{
		// Reserves no extra memory, because the first bulk add is usually the only one.
		return newNum;
	}
	const int64 fewest = elementSize >= 16 ? 4 : 64 / int64(elementSize);
	const int64 ample = newNum / 2 < most - newNum ? newNum + newNum / 2 : most;
	return ample > fewest ? ample : fewest;
}
