#pragma once

#include "CoreMinimal.h"

/** Session that a search found, as the service describes it. */
class FOnlineSessionSearchResult
{
public:
	FOnlineSessionSearchResult() = default;
	explicit FOnlineSessionSearchResult(const FString& sessionId) : SessionId(sessionId) {}

	bool IsSessionInfoValid() const { return !SessionId.IsEmpty(); }
	const FString& GetSessionIdStr() const { return SessionId; }

	int32 PingInMs = 9999;

private:
	FString SessionId;
};
