#include "Logging/StructuredLog.h"

FString UE::Logging::FillFields(const TCHAR* pattern, std::initializer_list<FLogField> fields)
{
	FString text;
	while (*pattern)
	{
		int32 index = 0;
		const TCHAR* end = pattern + 1;
		while (*pattern == TEXT('{') && *end >= TEXT('0') && *end <= TEXT('9') && index < int32(fields.size()))
		{
			index = index * 10 + (*end++ - TEXT('0'));
		}
		if (end > pattern + 1 && *end == TEXT('}') && index < int32(fields.size()))
		{
			text += fields.begin()[index].Text;
			pattern = end + 1;
		}
		else
		{
			text += *pattern++;
		}
	}
	return text;
}
