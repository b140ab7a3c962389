#pragma once

#include "CoreMinimal.h"

/** Online game that was found by a search. Contains the data that the online service returns. */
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
