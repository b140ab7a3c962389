#include "Containers/Array.h"

void UE::Containers::ReportBadIndex(int64 index, int64 num)
{
	UE::Assert::Fail("IsValidIndex(index)", __FILE__, __LINE__, TEXT("Index %lld is outside an array of %lld"), index, num);
}

void UE::Containers::ReportBadNum(int64 num)
{
	UE::Assert::Fail("num >= 0", __FILE__, __LINE__, TEXT("A container cannot hold %lld elements"), num);
}
