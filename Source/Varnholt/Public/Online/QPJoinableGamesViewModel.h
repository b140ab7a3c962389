#pragma once

#include "Interface/QPGenericListModel.h"
#include "QPJoinableGamesViewModel.generated.h"

class APlayerController;
class ULocalUserInfo;
class UOnlineFriend;
class UQPSessionInformationModel;
class USessionInformation;
namespace UE::FieldNotification
{
	struct FFieldId;
}

/** A session, and which friends play in it: never none. */
USTRUCT()
struct VARNHOLT_API FOnlineSessionInfoCache
{
	GENERATED_BODY()

	UPROPERTY()
	TSet<TObjectPtr<UOnlineFriend>> Friends;
	UPROPERTY()
	TObjectPtr<UQPSessionInformationModel> SessionInfoModel;
};

/**
 * The games that a player can join: one entry for each session in which friends play, in the order in which they appeared; and any
 * other by its id or its host's address. Game thread.
 */
UCLASS()
class VARNHOLT_API UQPJoinableGamesViewModel : public UQPGenericListModel
{
	GENERATED_BODY()
public:
	/** Whose friends these are. Once. */
	UFUNCTION(BlueprintCallable)
	void SetLocalUser(ULocalUserInfo* localUser);
	/** What goes wrong is told as a gameplay event. */
	UFUNCTION(BlueprintCallable)
	void JoinCustomGame(APlayerController* playerController, const FString& sessionIdOrAddress);

private:
	void FriendAdded(UOnlineFriend* buddy);
	void FriendRemoved(UOnlineFriend* buddy);
	void FriendGameSessionChanged(UObject* buddy, UE::FieldNotification::FFieldId field);
	void UpdateFriendSession(UOnlineFriend* buddy, USessionInformation* session);
	void Join(APlayerController* playerController, USessionInformation* session, const FString& address) const;
	void ReportFailure(const TCHAR* message) const;

	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<ULocalUserInfo> mLocalUser;
	UPROPERTY()
	TMap<TObjectPtr<USessionInformation>, FOnlineSessionInfoCache> mJoinableOnlineSessions;
	UPROPERTY()
	TMap<TObjectPtr<UOnlineFriend>, TObjectPtr<USessionInformation>> mFriendSessionMap;
};
