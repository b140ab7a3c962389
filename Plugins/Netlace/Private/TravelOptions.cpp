#include "TravelOptions.h"

static void AppendHarmless(FString& url, const FString& text, bool isKey)
{
	for (const TCHAR character : text)
	{
		const bool splits = character == '?' || (isKey && character == '=');
		url += splits ? TCHAR(character + (u'？' - u'?')) : character;
	}
}

FString MakeTravelOptions(const TMap<FString, FString>& options)
{
	FString url;
	for (const auto& [key, value] : options)
	{
		url += '?';
		AppendHarmless(url, key, true);
		if (!value.IsEmpty())
		{
			url += '=';
			AppendHarmless(url, value, false);
		}
	}
	// Saves and sessions may be called "Base #2": an empty portal behind it keeps its end from being taken for one.
	return url.Contains(TEXT("#")) ? url + TEXT("#") : url;
}
