#include "Kismet/GameplayStatics.h"
#include "Misc/CString.h"

bool UGameplayStatics::GrabOption(FString& options, FString& result)
{
	if (options.Len() < 1 || options[0] != '?')
	{
		return false;
	}
	const int32 end = options.Find(TEXT("?"), ESearchCase::CaseSensitive, ESearchDir::FromStart, 1);
	result = end == INDEX_NONE ? options.Mid(1) : options.Mid(1, end - 1);
	options = end == INDEX_NONE ? FString() : options.Mid(end);
	return true;
}

void UGameplayStatics::GetKeyValue(const FString& pair, FString& key, FString& value)
{
	int32 equals;
	const bool hasValue = pair.FindChar('=', equals);
	key = hasValue ? pair.Left(equals) : pair;
	value = hasValue ? pair.Mid(equals + 1) : FString();
}

FString UGameplayStatics::ParseOption(FString options, const FString& key)
{
	FString pair, pairKey, value;
	while (GrabOption(options, pair))
	{
		GetKeyValue(pair, pairKey, value);
		if (pairKey == key)
		{
			return value;
		}
	}
	return FString();
}

bool UGameplayStatics::HasOption(FString options, const FString& key)
{
	FString pair, pairKey, value;
	while (GrabOption(options, pair))
	{
		GetKeyValue(pair, pairKey, value);
		if (pairKey == key)
		{
			return true;
		}
	}
	return false;
}

int32 UGameplayStatics::GetIntOption(const FString& options, const FString& key, int32 defaultValue)
{
	const FString value = ParseOption(options, key);
	return value.IsEmpty() ? defaultValue : FCString::Atoi(*value);
}
