#pragma once

#include "CoreMinimal.h"

struct FShowWebUrlParams
{
};

using FOnShowWebUrlClosedDelegate = TDelegate<void(const FString& finalURL)>;

/** Windows of the online service. None opens here: what was asked for is kept. */
class ENGINE_API IOnlineExternalUI
{
public:
	bool ShowWebURL(const FString& url, const FShowWebUrlParams& params,
		const FOnShowWebUrlClosedDelegate& closed = FOnShowWebUrlClosedDelegate());

private:
	TArray<FString> ShownURLs;
};
