#pragma once

#include "CoreMinimal.h"

/** A session that somebody found, as the service tells it. */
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
