#pragma once

#include "CoreMinimal.h"

struct FShowWebUrlParams
{
};

using FOnShowWebUrlClosedDelegate = TDelegate<void(const FString& finalURL)>;

/** Opens windows of the online service, such as a web browser. There is no screen, so ShowWebURL only stores the URL. */
class ENGINE_API IOnlineExternalUI
{
public:
	bool ShowWebURL(const FString& url, const FShowWebUrlParams& params,
		const FOnShowWebUrlClosedDelegate& closed = FOnShowWebUrlClosedDelegate());

private:
	TArray<FString> ShownURLs;
};
