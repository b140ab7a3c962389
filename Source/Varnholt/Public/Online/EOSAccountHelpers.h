#pragma once

#include "CoreMinimal.h"
#include "Delegates/Delegate.h"
#include "Templates/SharedPointer.h"

class IOnlineSubsystem;
class UObject;
struct FEOSContinuanceToken;
struct FPlayerPresenceState;
struct FUniqueNetIdRepl;

enum class EEosAccountConnectionResult : uint8
{
	Success = 0,
	NoConnecedId = 1,
	SuccessButDifferentAccountConnected = 2,
	NoConnecedIdButDifferentAccountConnected = 3,
	Error = 4,
	SignedOutEpicUsingSteam = 5,
	Close = 6
};

/** Placeholder. Does nothing, because logins do not expire in this build. */
class RefreshEOSConnectionForPlayer
{
public:
	virtual ~RefreshEOSConnectionForPlayer() = default;
	virtual void StartRefreshLogin() {}
	void CallLoginRefresh(IOnlineSubsystem* online) {}
};

/** Requests for accounts of an online service that this build does not support. All requests fail immediately. Game thread only. */
struct VARNHOLT_API FEOSAccountHelpers
{
	/** Called with the result of a request. In this build, the result is always Error, and the token is null. */
	using FOnConnected = TDelegate<void(EEosAccountConnectionResult, FEOSContinuanceToken*)>;

	static void ConnectLinkAccountToExistingEOSAccount(
		UObject* worldContext, int32 localUser, FEOSContinuanceToken* token, const FOnConnected& onCompleted)
	{
		onCompleted.ExecuteIfBound(EEosAccountConnectionResult::Error, nullptr);
	}
	static void CreateNewAccountConnection(UObject* worldContext, int32 localUser, const FUniqueNetIdRepl& id,
		FEOSContinuanceToken* token, const FOnConnected& onCompleted)
	{
		onCompleted.ExecuteIfBound(EEosAccountConnectionResult::Error, nullptr);
	}
	static void UnlinkAccount(UObject* worldContext, const FUniqueNetIdRepl& id, const TDelegate<void(bool)>& onCompleted)
	{
		onCompleted.ExecuteIfBound(false);
	}

	static FString GetProductUserId(const FUniqueNetIdRepl& id) { return FString(); }
	static bool EpicAccountIDIsValid(const FUniqueNetIdRepl& id) { return false; }
	static bool ProductUserIDIsValid(const FUniqueNetIdRepl& id) { return false; }
	static bool IsNetIDEpicAccountIDValid(const FUniqueNetIdRepl& id) { return false; }

	static void AddIdentificationToPresence(UObject* worldContext, const FUniqueNetIdRepl& id, FPlayerPresenceState& presence) {}
	static void LogoutAndForgetPresistent(UObject* worldContext, int32 localUser) {}
	static void SetupLoginRefreshForUser(UObject* worldContext, RefreshEOSConnectionForPlayer& refresh) {}

	/** Gets the id of the session in which a friend plays. Returns false if the friend's presence does not contain it. */
	static bool GetZrtEosSessionIdFromPresence(const FPlayerPresenceState& presence, FString& out_sessionId);
	static bool GetZrtEosSessionIdFromPresence(const TSharedPtr<FPlayerPresenceState>& presence, FString& out_sessionId)
	{
		check(presence.IsValid());
		return GetZrtEosSessionIdFromPresence(*presence, out_sessionId);
	}
};
