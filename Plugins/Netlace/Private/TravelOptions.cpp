#include "TravelOptions.h"

#include "Engine/EngineBaseTypes.h"

static void AppendHarmless(FString& option, const FString& text, bool isKey)
{
	for (const TCHAR character : text)
	{
		const bool splits = character == '?' || (isKey && character == '=');
		option += splits ? TCHAR(character + (u'？' - u'?')) : character;
	}
}

FString MakeTravelOptions(const TMap<FString, FString>& options)
{
	FURL url;
	for (const auto& [key, value] : options)
	{
		FString& option = url.Op.AddDefaulted_GetRef();
		AppendHarmless(option, key, true);
		if (!value.IsEmpty())
		{
			option += '=';
			AppendHarmless(option, value, false);
		}
	}
	return url.ToString();
}
